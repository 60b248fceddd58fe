# same.py FOLDER: parameters that get the same literal in every call (tests counted apart)
import re,subprocess,sys,collections
fs=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(h|cpp)$',f)]
prod={f:re.sub(r'//[^\n]*','',open(f,errors='replace').read()) for f in fs if not f.startswith(('benchmarks/','examples/','tests/'))}
def args(s,i):
    d=0; a=[]; cur=''
    for j in range(i,min(len(s),i+3000)):
        c=s[j]
        if c in '([{': d+=1
        if c in ')]}': d-=1
        if d==0: a.append(cur.strip()); return a,j
        if d==1 and c==',' : a.append(cur.strip()); cur=''
        elif not (d==1 and j==i): cur+=c
    return None,i
decl=set()
for f,s in prod.items():
    if not any(x in f for x in sys.argv[1:]): continue
    for m in re.finditer(r'^[\w:<>,\*&\s]*?[\w>\*&]\s+(?:\w+::)*(\w+)\(',s,re.M): decl.add(m[1])
calls=collections.defaultdict(list)
for f,s in prod.items():
    for m in re.finditer(r'(?<![\w])([A-Z]\w+)\(',s):
        if m[1] not in decl: continue
        a,j=args(s,m.end()-1)
        if not a: continue
        before=s[max(0,m.start()-40):m.start()]; after=s[j+1:j+12].strip()
        isdecl=re.search(r'[\w>&\*]\s+(\w+::)*$',before) and not re.search(r'(return|else|=|\()\s*$',before)
        if isdecl: continue
        calls[m[1]].append((f,a))
lit=re.compile(r'^(true|false|nullptr|-?[\d.]+f?|\{\}|\{[-\d., f]*\}|k[A-Z]\w+)$')
for n,c in sorted(calls.items()):
    k=min(len(a) for _,a in c)
    if len(c)!=int(__import__("os").environ.get("N","0") or 0) and (len(c)<2): continue
    for i in range(k):
        v={a[i] for _,a in c}
        if len(v)==1 and lit.match(next(iter(v))): print(n,i,v,len(c),c[0][0])
