# bcm.py CACHEGRIND_FILE [N]: wrongly guessed branches, instructions and misses by function and by line
import sys,re,collections
ev=None;fn=fl='';F=collections.Counter();L=collections.Counter();I=collections.Counter();D=collections.Counter();LI=collections.Counter()
for l in open(sys.argv[1]):
    if l.startswith('events:'): ev=l.split()[1:]; continue
    if l.startswith('fl='): fl=l[3:].strip().split('/')[-1]; continue
    if l.startswith('fn='): fn=l[3:].strip(); continue
    if l[0].isdigit() and ev:
        v=[int(x) for x in l.split()]; d=dict(zip(ev,v[1:]))
        k=re.sub(r'Verifier::|Dual::|\(anonymous namespace\)::','',fn)[:70]
        F[k]+=d.get('Bcm',0); I[k]+=d['Ir']; D[k]+=d.get('D1mr',0); L[fl,v[0],k[:40]]+=d.get('Bcm',0); LI[fl,v[0],k[:40]]+=d['Ir']
n=int(sys.argv[2]) if len(sys.argv)>2 else 30
print('Bcm k, Ir M, D1mr k')
for k,v in F.most_common(n): print(v//1000,I[k]//10**6,D[k]//1000,k)
for k,v in L.most_common(n): print(v//1000,LI[k]//10**6,*k)
