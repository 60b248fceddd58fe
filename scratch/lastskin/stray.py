# stray.py WHOLE REDUCED: how far corners, middles of sides and centres of the whole mesh lie from the reduced one
import sys,math
def load(n):
    V=[];F=[]
    for l in open(n):
        a=l.split()
        if a[0]=='v': V.append([float(x) for x in a[1:]])
        else: F.append([int(x)-1 for x in a[1:]])
    return V,F
src=open('/work/desk/lastskin/near.py').read()
exec(src[src.index('sub='):src.index('D=sorted')])
W,WF=load(sys.argv[1]); V,F=load(sys.argv[2])
def dist(P): return min(dot(*(2*[sub(near(P,*[V[i] for i in f]),P)])) for f in F)**.5
used={i for f in WF for i in f}
for l in sorted(((round(dist(W[i]),4),'corner',i,W[i]) for i in used),reverse=True)[:5]: print(*l)
D=[]
for f in WF:
    a,b,c=[W[i] for i in f]
    D+=[(round(dist([(a[i]+b[i])/2 for i in range(3)]),4),'middle',f),(round(dist([(a[i]+b[i]+c[i])/3 for i in range(3)]),4),'centre',f)]
D.sort(reverse=True,key=lambda x:x[0]); print(*D[:8],sep='\n')
