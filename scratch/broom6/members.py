# members of engine classes that no file uses that includes their header (directly, or through one more header)
import subprocess,re,collections
fs=[f for f in subprocess.check_output(['git','ls-files'],text=True).split() if f.endswith(('.h','.cpp','.inc'))]
lib=[f for f in fs if not f.startswith(('tests','benchmarks','examples'))]
T={f:re.sub(r'//.*','',open(f,errors='replace').read()) for f in lib}
inc=collections.defaultdict(set)
for f,t in T.items():
    for m in re.finditer(r'#include "([^"]+)"',t): inc[m.group(1)].add(f)
W={f:collections.Counter(re.findall(r'\w+',t)) for f,t in T.items()}
skip=('interface/','api/','foundation/','platform/','tools/','geometry2d/','qdverifiermath','qdVerifierGeom','meshes/','cadio/','settings/')
for h in lib:
    if not h.endswith('.h') or any(s in h for s in skip): continue
    users=set(inc[h])
    for u in list(users):
        if u.endswith('.h'): users|=inc[u]
    for u in list(users):
        if u.endswith('.h'): users|=inc[u]
    users.discard(h)
    t=T[h]
    for m in re.finditer(r'^    (?:static |constexpr |explicit |template <[^>]*>\s*)*(?!return|using|virtual|friend|if|for|while|else|throw|case|delete)[\w:<>,&\*\s]*?[\s&\*]([A-Z]\w+)\(([^;{}]*)\)( const)?( noexcept)?([^;{]*)(\{|;)',t,re.M):
        n=m.group(1); tail=m.group(5)
        if 'override' in tail or 'virtual' in m.group(0): continue
        own=W[h][n]-1
        cpp=h[:-2]+'.cpp'
        used=own>0
        for u in users:
            c=W[u][n]
            if u==cpp: c-=1 if m.group(6)==';' else 0
            if c>0: used=True;break
        if not used: print(h.replace('qdVerifierCore/',''),n)
