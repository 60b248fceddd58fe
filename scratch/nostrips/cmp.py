import sys,collections
def rd(f):
    d=collections.defaultdict(lambda:collections.Counter())
    for l in open(f):
        w=l.split()
        if w[1]=='sure': continue
        d[w[0]][(w[1],w[2])]+=1
    return d
a,b=rd(sys.argv[1]),rd(sys.argv[2]); least=float(sys.argv[3]) if len(sys.argv)>3 else 0
import math
def le(k):
    p=[float(x) for x in k[0].split(',')]; q=[float(x) for x in k[1].split(',')]; return math.dist(p,q)
r=[]
for j in sorted(a.keys()|b.keys()):
    lost=a[j]-b[j]; new=b[j]-a[j]
    if lost or new: r.append((sum(map(le,lost)),sum(map(le,new)),j,(list(lost)+list(new))[0][0]))
for x in sorted(r,key=lambda x:-x[0]-x[1]):
    if x[0]+x[1]>least: print(f"{x[2]} lost {x[0]:.2f} new {x[1]:.2f} at {x[3]}")
