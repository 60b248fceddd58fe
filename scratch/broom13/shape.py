import subprocess,re,collections,sys
n=int(sys.argv[1]); keep=sys.argv[2] if len(sys.argv)>2 else ''
fs=subprocess.run("git ls-files | grep -vE '^(tests|benchmarks|examples)/|src/(triangulation|rendering)/' | grep -E '\\.(h|cpp)$'",shell=True,capture_output=True,text=True).stdout.split()
KW=set('if else for while return throw const auto constexpr template class struct namespace using public private protected override static void bool int float double true false nullptr switch case default break continue inline virtual new delete explicit typename std move optional vector pair unique_ptr try catch lock_guard exchange min max'.split())
def norm(l):
    l=re.sub(r'//.*','',l).strip()
    l=re.sub(r'L?"(\\.|[^"])*"','S',l)
    l=re.sub(r'\b\d[\w.]*','0',l)
    if keep=='names': return l
    return re.sub(r'[A-Za-z_]\w*',lambda m:m.group(0) if m.group(0) in KW else 'x',l)
c=collections.Counter(); ex={}
for f in fs:
    L=[(i,norm(l)) for i,l in enumerate(open(f).read().split('\n'))]
    L=[(i,l) for i,l in L if l and not l.startswith('#')]
    last={}
    for k in range(len(L)-n+1):
        w='\n'.join(l for _,l in L[k:k+n])
        if sum(1 for _,l in L[k:k+n] if len(l)>4)<max(2,n-2): continue
        if 'namespace' in w or 'class' in w: continue
        if last.get(w,-99)>k-n: continue
        last[w]=k
        c[w]+=1; ex.setdefault(w,[]).append(f'{f}:{L[k][0]+1}')
for w,k in c.most_common(int(sys.argv[3]) if len(sys.argv)>3 else 40):
    print(k,ex[w][0],ex[w][len(ex[w])//2],ex[w][-1]); print('   '+w.replace('\n','\n   '))
