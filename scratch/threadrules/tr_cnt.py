import sys,collections
n=collections.Counter(); jobs=collections.defaultdict(dict)
for l in open(sys.argv[1]):
    p=l.split()
    for q in p[1:]:
        a,b=q.split(':'); n[int(a)]+=int(b); jobs[int(a)][p[0]]=jobs[int(a)].get(p[0],0)+int(b)
for r in sorted(range(100),key=lambda r:n[r]):
    if n[r]: print(r,n[r],len(jobs[r]),*list(sorted(jobs[r],key=lambda j:-jobs[r][j]))[:6])
print('zero',[r for r in range(85) if not n[r]])
