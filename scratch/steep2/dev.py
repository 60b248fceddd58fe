import sys,math
from collections import defaultdict
bins=defaultdict(list)
rows=[]
for l in open('sn.txt'):
    f=l.split()
    if f[0]!='SN': continue
    x,y,z,a,b,c,d,e,g=map(float,f[1:])
    dx,dy=x-20,y-20; r=math.hypot(dx,dy)
    if z>4: n=(dx,dy,z-4)
    else:
        # torus: centre circle radius 15 at z=4, normal towards centre
        if r<0.1 or r>15: continue
        n=(dx/r*(15-r),dy/r*(15-r),4-z)
    L=math.sqrt(sum(t*t for t in n)); 
    if L<.1: continue
    n=[t/L for t in n]
    def ang(v): return math.degrees(math.acos(max(-1,min(1,sum(p*q for p,q in zip(v,n))))))
    rows.append((x,y,z,r,ang((a,b,c)),ang((d,e,g)),(a,b,c),(d,e,g),n))
for q in rows: bins[round(q[2]*4)/4].append(q)
for k in sorted(bins):
    v=bins[k]; m=lambda i: (sum(q[i] for q in v)/len(v), max(q[i] for q in v))
    print(k,len(v),'raw %.2f %.2f'%m(4),'smooth %.2f %.2f'%m(5))
t=[q for q in rows if 3<=q[2]<=5.75 and q[4]<20]
print('ALL %.3f rms %.3f'%(sum(q[5] for q in t)/len(t), math.sqrt(sum(q[5]**2 for q in t)/len(t))))
if len(sys.argv)>1:
    for q in rows:
        if q[4]>7 and 3<q[2]<6: print(['%.3f'%t for t in q[:6]], ['%.3f'%t for t in q[6]+q[7]+tuple(q[8])])
