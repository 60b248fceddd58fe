import sys
from collections import Counter
V=[];F=[]
for l in open(sys.argv[1]):
    a=l.split()
    if a[0]=='v': V.append(tuple(map(float,a[1:])))
    else: F.append(tuple(int(x)-1 for x in a[1:]))
c=Counter()
for f in F:
    for i in range(3): c[(f[i],f[(i+1)%3])]+=1
bad=[e for e in c if c[e]!=c.get((e[1],e[0]),0)]
print(len(bad),'bad')
for e in bad[:12]: print(e,V[e[0]],V[e[1]],c[e],c.get((e[1],e[0]),0))
vs=set(bad[0])
print('faces'); 
for f in F:
    if len(vs & set(f))>=1: print(f,[tuple(round(x,4) for x in V[i]) for i in f])
