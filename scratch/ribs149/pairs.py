import sys,math
holes=[];lines=[];cur=None
for l in open(sys.argv[1]):
    if l.startswith('HOLE'):
        h=tuple(map(float,l.split()[1:]))
        if h not in holes: holes.append(h)
    elif l.startswith('LINE'): cur=l.strip();
    elif l.startswith('  ') and cur:
        w=l.split()
        if len(w)>8 and not l.endswith('(other)\n') :
            lines.append(((float(w[0])+float(w[4]))/2,(float(w[1])+float(w[5]))/2,(float(w[2])+float(w[6]))/2,float(w[8]),cur,'hollow' in l))
grid={}
for s in lines: grid.setdefault((int(s[0]),int(s[1])),[]).append(s)
R=4
res=[]
low=min(h[2] for h in holes)+.45
top=11.7
for i,a in enumerate(holes):
    for b in holes[i+1:]:
        d=math.dist(a,b)
        if d>3.4 or a[2]>13 or b[2]>13: continue
        cx,cy,cz=[(p+q)/2 for p,q in zip(a,b)]; cz+=R
        # lowest ridge point: circle in plane normal to a-b; lowest point
        u=[(q-p)/d for p,q in zip(a,b)]
        r=math.sqrt(R*R-d*d/4)
        dn=[-(0-u[2]*0)+0,0,0]
        v=[u[2]*u[0],u[2]*u[1],u[2]*u[2]-1]; n=math.hypot(*v); v=[t/n for t in v]
        m=(cx+v[0]*r,cy+v[1]*r,cz+v[2]*r)
        if m[2]>top-0.02: continue
        # other dimples deeper there?
        if any(math.dist(m,(c[0],c[1],c[2]+R))<R-0.02 for c in holes if c not in(a,b)): continue
        turn=math.degrees(2*math.asin(d/2/R))
        near=[s for x in (-1,0,1) for y in (-1,0,1) for s in grid.get((int(m[0])+x,int(m[1])+y),[]) if math.hypot(s[0]-m[0],s[1]-m[1])<0.25]
        st='none'; 
        if near:
            s=max(near,key=lambda s:('HEAVY' in s[4],s[3])); st='%.3f %s'%(s[3],s[4])
        res.append((turn,m,st,top-m[2]))
res.sort()
for t,m,st,dep in res:
    if t<float(sys.argv[2]): print('%.1f  %.1f,%.1f depth %.2f  %s'%(t,m[0],m[1],dep,st))
bad=[r for r in res if 'HEAVY' not in r[2] and r[0]>26]
for t,m,st,dep in bad: print("BAD %.1f  %.1f,%.1f depth %.2f  %s"%(t,m[0],m[1],dep,st))
print(len(res),'above 26 not drawn',len(bad),'drawn below 26',len([r for r in res if 'HEAVY' in r[2] and r[0]<26]), 'below 26', len([r for r in res if r[0]<26]))
