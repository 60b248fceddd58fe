import sys,math
rows=[]
for l in open('sn53.txt'):
    f=l.split()
    if f[0]!='SN': continue
    x,y,z,a,b,c,d,e,g=map(float,f[1:])
    dx,dy=x-20,y-20; r=math.hypot(dx,dy)
    if z<6 or z>23.8 or r>16: continue
    n=(-2.2*dx/r,-2.2*dy/r,1)
    L=math.sqrt(sum(t*t for t in n)); 
    n=[t/L for t in n]
    def ang(v): return math.degrees(math.acos(max(-1,min(1,sum(p*q for p,q in zip(v,n))))))
    rows.append((x,y,z,r,ang((a,b,c)),ang((d,e,g)),(a,b,c),(d,e,g),n))
print(len(rows), 'raw', sum(q[4] for q in rows)/len(rows), 'smooth', sum(q[5] for q in rows)/len(rows))
h=[0]*12
for q in rows: h[min(11,int(q[5]))]+=1
print(h)
pass
