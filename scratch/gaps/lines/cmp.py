# cmp.py A B: strokes that only one chose, by job
import sys,collections
def load(f):
    c=collections.defaultdict(set); sure=[]
    for l in open(f):
        p=l.split(None,1)
        if p[1].startswith('sure'): sure.append(l)
        else: c[p[0]].add(' '.join(p[1].split()[:2]))
    return c,sure
a,sa=load(sys.argv[1]); b,sb=load(sys.argv[2])
out=[]
for j in sorted(set(a)|set(b)):
    lost=a[j]-b[j]; new=b[j]-a[j]
    if lost or new: out.append((len(lost)+len(new),j,len(lost),len(new),sorted(lost)[:1],sorted(new)[:1]))
out.sort(reverse=True)
print(sys.argv[2],'jobs',len(out),'strokes',sum(o[0] for o in out),'of',sum(map(len,a.values())),'sure differs' , sum(x!=y for x,y in zip(sa,sb)))
n=int(sys.argv[3]) if len(sys.argv)>3 else 0
for o in out[:n]: print('  ',o[1],'lost',o[2],'new',o[3],o[4],o[5])
