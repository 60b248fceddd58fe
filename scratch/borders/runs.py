import sys
d,c0,c1=sys.argv[1],*map(int,sys.argv[2:4]); last=None
for l in open(d):
    if l.startswith('BORDERS'): print(l.strip()); last=None; continue
    p=l.split()
    if len(p)<3 or len(p[0])<30: continue
    k=(p[0][c0:c1],p[1][c0:c1])
    if k!=last: print(*k,*p[2:5])
    last=k
