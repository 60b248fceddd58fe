# volumes.py WHOLE PART…: where parts have less or more than the whole, along lines in z (STEP in the environment)
import sys, os, math
from collections import defaultdict
def load(n):
    V=[];F=[]
    for l in open(n):
        a=l.split()
        if a[0]=='v': V.append([float(x) for x in a[1:]])
        else: F.append([int(x)-1 for x in a[1:]])
    return [[V[i] for i in f] for f in F]
s=float(os.environ.get('STEP',0.05))
def hits(T):
    H=defaultdict(list)
    for a,b,c in T:
        d=(b[0]-a[0])*(c[1]-a[1])-(b[1]-a[1])*(c[0]-a[0])
        if d==0: continue
        for i in range(math.ceil(min(a[0],b[0],c[0])/s-.137),math.floor(max(a[0],b[0],c[0])/s-.137)+1):
            for j in range(math.ceil(min(a[1],b[1],c[1])/s-.171),math.floor(max(a[1],b[1],c[1])/s-.171)+1):
                x=(i+.137)*s; y=(j+.171)*s
                u=((x-a[0])*(c[1]-a[1])-(y-a[1])*(c[0]-a[0]))/d
                v=((b[0]-a[0])*(y-a[1])-(b[1]-a[1])*(x-a[0]))/d
                if u>=0 and v>=0 and u+v<=1: H[i,j].append((a[2]+u*(b[2]-a[2])+v*(c[2]-a[2]),-1 if d>0 else 1))
    return H
W=hits(load(sys.argv[1])); P=[hits(load(n)) for n in sys.argv[2:]]
less=more=0; cells=defaultdict(float); w=0
for k in set(W)|set().union(*P):
    E=sorted([(z,g) for z,g in W.get(k,[])]+[(z,-g) for p in P for z,g in p.get(k,[])])
    c=0
    for (z,g),(z2,_) in zip(E,E[1:]+[(E[-1][0],0)]):
        c+=g; l=c*(z2-z)*s*s
        if l>0: less+=l
        else: more-=l
        if abs(l)>0: cells[round((k[0]+.137)*s*2)/2,round((k[1]+.171)*s*2)/2,round(z+z2)/2]+=l
print('less',less,'more',more)
for c,n in sorted(cells.items(),key=lambda x:-abs(x[1]))[:25]: print(c,round(n,5))
