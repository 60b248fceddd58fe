# inline.py [MAX_USERS]: lets members of one line stand where they are declared, wherever the header compiles alone then
import re,subprocess,os,sys,collections
from concurrent.futures import ThreadPoolExecutor
root=os.getcwd(); most=int(sys.argv[1]) if len(sys.argv)>1 else 300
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
cmds=subprocess.run(['ninja','-C','build/release','-t','commands','libqdVerifier.so'],capture_output=True,text=True).stdout.split('\n')
flags={};own={}
for c in cmds:
    m=re.search(r'-c '+root+r'/(\S+\.cpp)',c)
    if m:
        fl=' '.join(re.findall(r'(-I\S+|-D\S+|-std=\S+|-isystem \S+)',c)); flags.setdefault(os.path.dirname(m[1]),fl); own[m[1]]=fl
def ok(h):
    if h.endswith('.cpp'): a=own[h].split()+['-w',root+'/'+h]
    else:
        d=os.path.dirname(h)
        while d not in flags and d: d=os.path.dirname(d)
        a=['-x','c++','-w']+flags.get(d,'').split()+['-include',h,'/dev/null']
    r=subprocess.run(['g++-12','-fsyntax-only']+a,capture_output=True,text=True,cwd=root+'/build/release')
    return r.returncode==0
norm=lambda s: re.sub(r'\s*([(),:&*<>{}=])\s*',r'\1',' '.join(s.split()))
defn=re.compile(r'(?:^///[^\n]*\n)*^(?!template|namespace|struct|class|enum|using|#|//|inline)([^\n{};#/ ][^{};]*?)(?:\n\{\n    ([^\n]+;)\n\}\n| (\{\})\n|\n(\{)\n\}\n)\n?',re.M)
def fmt(f): subprocess.run(['clang-format','-i',f])
def do(f):
    h=f[:-4]+'.h'; out=[]
    if h not in inc or f not in own or "qdCompatibilityChecker" in f: return out
    n=tus(h)
    if n>most: return out
    skip=set()
    while True:
        c=open(f).read(); H=open(h).read(); hit=None
        for m in defn.finditer(c):
            sig=m.group(1)
            if norm(sig) in skip or m.group(0).startswith('///'): continue
            q=re.search(r'\b((?:\w+::)+)(~?\w+|operator\S+?)\(',sig)
            if not q: continue
            hit=m; skip.add(norm(sig)); break
        if not hit: return out
        sig=hit.group(1); body=hit.group(2) or ''
        cls=q.group(1).split('::')[-2]; name=q.group(2)
        rest=sig[q.end()-1:]
        d=0
        for k,ch in enumerate(rest):
            d+=(ch=='(')-(ch==')')
            if d==0: break
        params=rest[:k+1]; tail=rest[k+1:]
        i=tail.find(':'); init=tail[i:] if i>=0 else ''
        if 'try' in tail: continue
        # the declaration within the class
        cm=re.search(r'\b(?:class|struct)\b[^;{]*\b'+cls+r'\b[^;{]*\{',H)
        if not cm: continue
        found=None
        for dm in re.finditer(r'(?<![\w:~.>])'+re.escape(name)+r'\(',H[cm.end():]):
            s=cm.end()+dm.start(); p=s+len(name); d=0
            for k in range(p,len(H)):
                d+=(H[k]=='(')-(H[k]==')')
                if d==0: break
            if norm(re.sub(r'\s*=\s*[^,()]+(\(\))?(?=[,)])','',H[p:k+1]))!=norm(params): continue
            e=re.match(r'([\w\s]*);',H[k+1:])
            if e and ('const' in e.group(1).split())==('const' in tail[:i if i>=0 else None].split()): found=(k+1,k+1+e.end()-1)
        if not found: continue
        a,b=found
        newH=H[:b]+' '+init+' { '+body+' }'+H[b+1:]
        newc=c[:hit.start()]+c[hit.end():]
        open(h,'w').write(newH); open(f,'w').write(newc); fmt(h); fmt(f)
        gain=H.count('\n')+c.count('\n')-open(h).read().count('\n')-open(f).read().count('\n')
        oneline=open(h).read().count('\n')==H.count('\n')
        if gain>=3 and oneline and ok(h) and ok(f): out.append((n,h,cls+'::'+name,gain))
        else: open(h,'w').write(H); open(f,'w').write(c)
todo=[f for f in src if f.endswith('.cpp') and not re.match('tests|benchmarks|examples',f) and not f.startswith('qdVerifierCore/src/triangulation')]
tot=0
with ThreadPoolExecutor(3) as p:
    for r in p.map(do,todo):
        for x in r: print(*x,flush=True); tot+=x[3]
print('won',tot)
