import sys,collections
names={int(l.split()[0]):l.strip().split(' ',1)[1] for l in open('/tmp/thinner/names')}
d=collections.defaultdict(list)
for f in sys.argv[1:]:
    for l in open(f):
        r,n,j,u=l.split(); d[int(r)].append((int(n),j,int(u)))
for r,v in sorted(d.items(), key=lambda t:max(x[0] for x in t[1])):
    print(r,names.get(r),'jobs',len(v),'max',max(v)[:2],'used',sum(x[2] for x in v), [ (x[0],x[1]) for x in sorted(v)[::-1][1:4]])
unused=[r for r in names if r not in d]
print('never used:',[(r,names[r]) for r in unused])
