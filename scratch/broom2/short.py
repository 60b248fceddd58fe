import re,subprocess,os,collections
files=subprocess.check_output("git ls-files",shell=True,text=True).split()
src=[f for f in files if re.search(r'\.(h|cpp|inc)$',f)]
inc={f:set(re.findall(r'#include "([^"]+)"',open(f,errors='replace').read())) for f in src}
rev=collections.defaultdict(set)
for f,s in inc.items():
    for i in s: rev[i].add(f)
def tus(h):
    seen={h};st=[h];n=set()
    while st:
        x=st.pop()
        for y in rev[x]:
            if y in seen: continue
            seen.add(y)
            if y.endswith('.cpp'): n.add(y)
            else: st.append(y)
    return len(n)
mine=('foundation','qdverifiermath','qdVerifierGeom','geometry2d','meshes','tools','settings','cadio','qdVerifierUtil','diagnostics','api','platform')
tot=collections.Counter()
rows=[]
for f in src:
    if not f.endswith('.cpp') or f.split('/')[0] not in mine: continue
    h=f[:-4]+'.h'
    if h not in inc: continue
    t=open(f).read()
    for m in re.finditer(r'^([^\n{}#/ ][^{}]*?)\n\{\n    ([^\n]+;)\n\}\n',t,re.M):
        sig=' '.join(m.group(1).split()); body=m.group(2)
        mm=re.search(r'((?:\w+(?:<\w*>)?::)+)(~?\w+|operator\S+)\(',sig)
        if not mm or sig.startswith('template'): continue
        # member?
        s2=sig.replace(mm.group(1),'',1)
        line='    '+s2+' { '+body+' }'
        if len(line)<=120: rows.append((tus(h),h,s2,body)); tot[h]+=1
    # ctor
for r in sorted(rows): print(r[0],r[1],'|',r[2],'|',r[3])
print(len(rows))
