import sys,collections
def load(f):
    d=collections.defaultdict(collections.Counter)
    for l in open(f):
        j,r=l.split(' ',1)
        if not r.startswith('sure'): d[j][r.rsplit(' ',2)[0]]+=1
    return d
a,b=load(sys.argv[1]),load(sys.argv[2]); o=[]
from math import dist
def L(c): return sum(dist(*[[float(x) for x in p.split(',')] for p in r.split()[:2]])*n for r,n in c.items())
def at(c):
    r=max(c,key=lambda r:L({r:1})); return r.split()[0]
print(len(a),'jobs')
for j in sorted(a):
    if a[j] and b[j] and a[j]!=b[j]:
        x,y=a[j]-b[j],b[j]-a[j]; print(j,'lost %d %.2f'%(sum(x.values()),L(x)),x and at(x),'won %d %.2f'%(sum(y.values()),L(y)),y and at(y))
