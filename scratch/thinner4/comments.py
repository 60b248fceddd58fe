import re,subprocess,sys
fs=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(h|cpp|inc)$',f) and not f.startswith('tests/') and 'src/triangulation' not in f and 'src/rendering' not in f]
stop=set('the a an of to in for and or with by from is are it its that this which as at on be has have what each whether returns return when where one all them they their there if so not no'.split())
def stem(w):
    w=w.lower()
    for s in ('ations','ation','ings','ing','ies','ied','ed','es','s','e'):
        if w.endswith(s) and len(w)-len(s)>=3: return w[:-len(s)]
    return w
def words(t): return [stem(w) for w in re.findall(r'[A-Z]?[a-z]+|[A-Z]+(?![a-z])',t)]
out=[];total=0
for f in fs:
    L=open(f,errors='replace').read().split('\n')
    i=0
    while i<len(L):
        if re.match(r'\s*//',L[i]):
            j=i
            while j<len(L) and re.match(r'\s*//',L[j]): j+=1
            c=' '.join(re.sub(r'^\s*///?<?','',x) for x in L[i:j]); total+=j-i
            # declaration: until ; or {
            k=j; d=''
            while k<len(L) and k<j+8:
                d+=' '+L[k]
                if re.search(r'[;{]',L[k]): break
                k+=1
            cw=[w for w in words(c) if w not in {stem(s) for s in stop}]
            dw=set(words(d+' '+f.split('/')[-1]))
            hit=sum(1 for w in cw if w in dw)
            if cw: out.append((hit/len(cw),j-i,f,i+1,c.strip()[:200],d.strip()[:140]))
            i=j
        else: i+=1
out.sort(reverse=True)
print(total,len(out))
n=0
for s,l,f,ln,c,d in out:
    if s<0.5: break
    n+=l
    print(f'{s:.2f} {l} {f}:{ln}\n   // {c}\n   {d}')
print(n)
