import collections,sys
names={int(l.split()[0]):l.strip().split(' ',1)[1] for l in open('/tmp/thinner/names')}
m=collections.defaultdict(list)
for f in ('used.api','used.tri'):
    for l in open('/tmp/thinner/'+f):
        p=l.split()
        for r in p[2:]: m[int(r)].append((int(p[1]),f,p[0]))
if len(sys.argv)>1:
    for r in map(int,sys.argv[1:]): print(r,names[r],len(m[r]),sum(x[0] for x in m[r])/1000, [x[2] for x in m[r]][:12])
else:
    for r in sorted(names): print(r,names[r],len(m[r]), sum(x[0] for x in m[r])/1000)
