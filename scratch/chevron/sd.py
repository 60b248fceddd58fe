# strength differs: sd.py A B
import sys
def load(f):
    d={}
    for l in open(f):
        p=l.split()
        if len(p)==5: d[tuple(p[:3])]=p[3:]
    return d
a,b=load(sys.argv[1]),load(sys.argv[2])
import collections
c=collections.Counter(k[0] for k in a if k in b and max(abs(float(x)-float(y)) for x,y in zip(a[k],b[k]))>0.05)
print(c)
