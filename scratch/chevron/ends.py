# replay text on stdin: ends of drawn lines with another drawn line near: JOB x,y,z gap (in shortest lines)
import sys,math,re,collections
jobs=collections.defaultdict(list)
for l in sys.stdin:
    p=l.split()
    if len(p)<3 or p[1]=='sure': continue
    a=tuple(map(float,p[1].split(','))); b=tuple(map(float,p[2].split(',')))
    jobs[p[0]].append((a,b,float(p[3]),float(p[4])))
unit=dict(l.split() for l in open('/tmp/chevron/units')) if len(sys.argv)>1 else {}
M=float(sys.argv[2]) if len(sys.argv)>2 else 1
for j,S in sorted(jobs.items()):
    u=float(unit.get(j,1))
    key=lambda p:(round(p[0],4),round(p[1],4),round(p[2],4))
    g=collections.defaultdict(set)
    for a,b,s,t in S: g[key(a)].add(key(b)); g[key(b)].add(key(a))
    cells=collections.defaultdict(list)
    R=M*u
    segs=list({tuple(sorted((key(a),key(b)))) for a,b,s,t in S})
    def cs(a,b):
        n=max(1,math.ceil(math.dist(a,b)/R*2)); return {tuple(math.floor((a[i]+(b[i]-a[i])*k/n)/R) for i in range(3)) for k in range(n+1)}
    for i,(a,b) in enumerate(segs):
        for c in cs(a,b): cells[c].append(i)
    def near(p,a,b):
        ab=[b[i]-a[i] for i in range(3)]; l=sum(x*x for x in ab)
        t=max(0,min(1,sum((p[i]-a[i])*ab[i] for i in range(3))/l)) if l else 0
        return math.dist(p,[a[i]+ab[i]*t for i in range(3)])
    for p,q in g.items():
        if len(q)!=1: continue
        # own line up to 3 R along
        own={p}; front=[(p,0)]
        while front:
            v,d=front.pop()
            for w in g[v]:
                if w not in own and d+math.dist(v,w)<4*R: own.add(w); front.append((w,d+math.dist(v,w)))
        best=None
        c=tuple(math.floor(x/R) for x in p)
        for dx in(-1,0,1):
            for dy in(-1,0,1):
                for dz in(-1,0,1):
                    for i in cells.get((c[0]+dx,c[1]+dy,c[2]+dz),()):
                        a,b=segs[i]
                        if a in own or b in own: continue
                        d=near(p,a,b)
                        if d<R and(best is None or d<best): best=d
        if best is not None: print(j,"%.3f,%.3f,%.3f"%p,"%.2f"%(best/u))
