# Parameters with a default: which ones no call of the library sets, and which ones every call sets. By names and numbers of arguments only.
import re,subprocess,collections
fs=subprocess.check_output("git ls-files | grep -E '\\.(h|cpp|inc)$'",shell=True,text=True).split()
isT=lambda f: re.match('(tests|benchmarks|examples)/',f)
src={}
for f in fs:
    s=open(f,errors='replace').read()
    s=re.sub(r'"(\\.|[^"\\])*"','""',s); s=re.sub(r'//.*','',s); s=re.sub(r'/\*.*?\*/','',s,flags=re.S); src[f]=s
def args(s,i):
    # s[i]=='(' ; returns list of args, end
    d=0; cur=''; out=[]; k=i; ang=0
    while k<len(s):
        c=s[k]
        if c in '([{': d+=1
        elif c in ')]}':
            d-=1
            if d==0: 
                if cur.strip() or out: out.append(cur)
                return out,k
        if c==',' and d==1 and ang==0: out.append(cur); cur=''
        elif not (d==1 and c=='(' and k==i): cur+=c
        if d>=1 and c=='<' and re.search(r'\w$',s[:k][-1:]) and re.match(r'<[\w:<>,\s\*&]*>[\s\(\{&\*>,]',s[k:k+120]): ang+=1
        elif c=='>' and ang>0 and s[k-1]!='-': ang-=1
        k+=1
    return out,k
decl=[]
for f in fs:
    if isT(f): continue
    s=src[f]
    for m in re.finditer(r'\b(\w+)\s*\(',s):
        if m[1] in ('if','for','while','switch','return','sizeof','decltype','constexpr','catch','static_assert'): continue
        a,e=args(s,m.end()-1)
        ds=[i for i,x in enumerate(a) if re.search(r'[\w>&\*\]]\s+&?\*?\w+\s*=\s*[^=]',x) and not re.search(r'[!<>=]=|\[',x)]
        if ds and re.match(r'\s*(const)?\s*(noexcept)?\s*(override)?\s*(final)?\s*(;|\{|:|=)',s[e+1:e+60]): decl.append((f,m[1],a,ds))
calls=collections.defaultdict(list)
names={d[1] for d in decl}
for f in fs:
    s=src[f]
    for m in re.finditer(r'\b(%s)\s*(?:<[^;()]*?>)?\s*([\(\{])'%'|'.join(map(re.escape,names)),s):
        a,e=args(s,m.end()-1)
        calls[m[1]].append((f,len(a),a))
    for m in re.finditer(r'\b(%s)\s+\w+\s*([\(\{])'%'|'.join(map(re.escape,names)),s):
        a,e=args(s,m.end()-1); calls[m[1]].append((f,len(a),a))
for f,n,a,ds in decl:
    cs=[c for c in calls[n] if not any(re.search(r'=\s*[^=]',x) and re.match(r'\s*(const )?[\w:<>]+ *[&\*]* *\w+ *=',x) for x in c[2])]
    lib=[c for c in cs if not isT(c[0])]; tst=[c for c in cs if isT(c[0])]
    for d in ds:
        setL=sum(c[1]>d for c in lib); setT=sum(c[1]>d for c in tst)
        if setL==0: print('NEVER',f,n,a[d].strip(),'lib calls',len(lib),'set in tests',setT,'of',len(tst))
        elif setL==len(lib) and setT==len(tst): print('ALWAYS',f,n,a[d].strip(),len(lib),len(tst))
