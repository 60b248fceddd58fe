# lines of a dump within a box: x0 x1 y0 y1
import sys
x0,x1,y0,y1=map(float,sys.argv[2:6])
from collections import OrderedDict
d=OrderedDict()
for l in open(sys.argv[1]):
    w=l.split()
    if not w or w[0]!='S': continue
    a=list(map(float,w[1:4]));b=list(map(float,w[4:7]))
    if x0<=a[0]<=x1 and y0<=a[1]<=y1:
        k=' '.join(w[9:])
        d.setdefault(k,[]).append((a,b,float(w[8])))
for k,v in sorted(d.items(), key=lambda i:-min(s[0][1] for s in i[1])):
    print('%-90s n %3d  y %.2f..%.2f x %.2f..%.2f'%(k,len(v),min(min(s[0][1],s[1][1]) for s in v),max(max(s[0][1],s[1][1]) for s in v),min(min(s[0][0],s[1][0]) for s in v),max(max(s[0][0],s[1][0]) for s in v)))
