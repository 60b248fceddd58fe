import sys,math
side=int(sys.argv[2]); a=0.6+math.pi/4+side*math.pi/2; n=(math.cos(a),math.sin(a)); t=(-n[1],n[0])
border=set(); kinds={}
L=open(sys.argv[1]).read().split('\n')
def key(x,y,z): return (round(x,3),round(y,3),round(z,3))
for l in L:
    if l.startswith('T '):
        f=l.split(); v=list(map(float,f[2:]))
        for i in range(3): kinds.setdefault(key(*v[3*i:3*i+3]),set()).add(f[1])
seen=set();out=[]
for l in L:
    if l.startswith('V ') and l not in seen:
        seen.add(l); f=l.split(); p=tuple(map(float,f[1:4])); x,y=p[0]-8,p[1]-8
        d=7*math.cos(math.pi/4)-(x*n[0]+y*n[1]); s=x*t[0]+y*t[1]
        if abs(s)<5 and -0.1<d<0.8 and p[2]>5.2:
            ang=math.degrees(math.atan2(p[2]-5.5,0.5-d)); k=kinds.get(key(*p),())
            if len(k)>1: out.append((s,ang,' '.join(f[4:])))
for o in sorted(out): print('%.2f %.0f %s'%o)
