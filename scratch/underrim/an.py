import sys,math
# an.py FILE x0 x1 y0 y1: vertices, height below top, shown azimuth/tilt, known azimuth/tilt
f,x0,x1,y0,y1=sys.argv[1],*map(float,sys.argv[2:6])
seen=set(); rows=[]
for l in open(f):
    v=list(map(float,l.split()))
    if not(x0<v[0]<x1 and y0<v[1]<y1): continue
    k=tuple(v)
    if k in seen: continue
    seen.add(k); rows.append(v)
rows.sort(key=lambda v:(round(v[0],2),v[1]))
az=lambda n: math.degrees(math.atan2(n[0],-n[1]))
for v in rows:
    s=v[3:6];k=v[6:9]
    print("%8.3f %8.3f %7.3f | %6.1f %5.3f | %6.1f %5.3f  edge%d on%d"%(*v[:3],az(s),s[2],az(k),k[2],v[9],v[10]))
