# cmps.py A B: strokes in both whose strength differs by > .1, by job
import sys,collections
def load(f):
    c=collections.defaultdict(dict)
    for l in open(f):
        p=l.split()
        if p[1]!='sure': c[p[0]][p[1]+' '+p[2]]=(float(p[3]),float(p[4]))
    return c
a=load(sys.argv[1]); b=load(sys.argv[2]); out=[]
for j in a:
    d=[k for k,v in a[j].items() if k in b[j] and max(abs(v[0]-b[j][k][0]),abs(v[1]-b[j][k][1]))>.1]
    if d: out.append((len(d),j,d[:1]))
out.sort(reverse=True); print(len(out),'jobs',sum(o[0] for o in out))
for o in out[:20]: print('  ',*o)
