import sys,math
side=int(sys.argv[2]); a=0.6+math.pi/4+side*math.pi/2; n=(math.cos(a),math.sin(a)); t=(-n[1],n[0])
out=[]
for l in open(sys.argv[1]):
    if not l.startswith('N '): continue
    f=list(map(float,l.split()[1:])); x,y,z=f[0]-8,f[1]-8,f[2]
    d=7*math.cos(math.pi/4)-(x*n[0]+y*n[1]); s=x*t[0]+y*t[1]
    if abs(s)<4 and -0.1<d<0.6 and z>5.2 and f[13]==2147483652:
        ang=math.degrees(math.atan2(z-5.5,0.5-d))
        el=lambda v: math.degrees(math.atan2(v[2],v[0]*n[0]+v[1]*n[1]))
        out.append((s,ang,el(f[3:6]),el(f[6:9]),el(f[9:12]),int(f[12])))
for o in sorted(set(out)): print('%.2f true %.0f  rough %.0f smooth %.0f fit %.0f fillet %d'%o)
