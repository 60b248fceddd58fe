import sys,math,re
f,px,py,reach=sys.argv[1],*map(float,sys.argv[2:5])
out=[]
for l in open(f):
    m=re.match(r'(\d+): (\S+) (\S+) (\S+), (\S+) (\S+) (\S+),',l)
    if not m: continue
    n=int(m[1]); v=[float(x) for x in m.groups()[1:]]
    ax,ay,_,bx,by,_=v; dx,dy=bx-ax,by-ay; q=dx*dx+dy*dy; t=max(0,min(1,((px-ax)*dx+(py-ay)*dy)/q)) if q else 0
    if math.hypot(ax+t*dx-px,ay+t*dy-py)<reach: out.append((n,v))
for n,v in out: print(n,v)
