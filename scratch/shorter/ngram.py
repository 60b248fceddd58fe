import re,subprocess,collections,sys
fs=subprocess.run("git ls-files | grep -E '\\.(h|cpp|inc)$' | grep -vE '^(tests|benchmarks|examples)/|triangulation/|rendering/'",shell=True,capture_output=True,text=True).stdout.split()
KW=set("if else for while return const auto static constexpr void bool int double float std this true false nullptr size push_back begin end emplace_back class struct public private virtual override template typename namespace using switch case break continue throw try catch new explicit inline operator noexcept".split())
def norm(lines):
    m={};out=[]
    for l in lines:
        l=re.sub(r'//.*','',l)
        def r(x):
            w=x.group(0)
            if w in KW: return w
            if w not in m: m[w]='a%d'%len(m)
            return m[w]
        out.append(re.sub(r'[A-Za-z_]\w*',r,re.sub(r'\b\d[\w.]*\b','0',l)).replace(' ',''))
    return '\n'.join(out)
D=collections.defaultdict(list)
for n in (3,4,5,6,8):
  for f in fs:
    L=[(i+1,l) for i,l in enumerate(open(f,encoding='utf-8').read().split('\n')) if l.strip() and not l.startswith('#') and not l.strip().startswith('//')]
    for k in range(len(L)-n):
        w=[l for _,l in L[k:k+n]]
        if sum(len(x.strip())>3 for x in w)<n-1: continue
        if any(x.strip() in('};','public:','private:','} // namespace') for x in w) and n<6: continue
        D[(n,norm(w))].append((f,L[k][0]))
R=[]
for (n,t),v in D.items():
    if len(v)>=4 and len(t)>30*n: R.append(((n-1.5)*len(v),n,len(v),t,v))
R.sort(key=lambda r:-r[0])
seen=set();c=0
for s,n,k,t,v in R:
    key=frozenset((f,l//6) for f,l in v[:4])
    if key&seen: continue
    seen|=key
    c+=1
    if c>60: break
    print('==',n,k,v[:4]); f,l=v[0]
    print('\n'.join(open(f,encoding='utf-8').read().split('\n')[l-1:l+n]))
