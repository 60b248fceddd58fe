import math,sys
R,L=38,34; ext=0.9*1.15*.85*math.sqrt(8*R*R+L*L); f=ext/948
turn=math.radians(float(sys.argv[3])); tilt=math.radians(-50); PX,PY=float(sys.argv[1]),float(sys.argv[2])
def proj(p):
    x,y,z=p[0],p[1],p[2]-L/2
    X=math.cos(turn)*x-math.sin(turn)*y; Y=math.sin(turn)*x+math.cos(turn)*y
    return 632+X/f, 474-(math.cos(tilt)*Y-math.sin(tilt)*z)/f, math.sin(tilt)*Y+math.cos(tilt)*z
best=[]
for i in range(4):
    a=i*math.pi/2+.6; u=(math.cos(a),math.sin(a),0); t=(-u[1],u[0],0)
    l=math.hypot(26,15.6); s=(-26*u[0]/l,-26*u[1]/l,15.6/l)
    n=(t[1]*s[2]-t[2]*s[1], t[2]*s[0]-t[0]*s[2], t[0]*s[1]-t[1]*s[0])
    o=(u[0]*23.5,u[1]*23.5,25.9)
    for k in range(720):
        b=k*math.pi/360
        for r in (9.6,9.8):
            h=-1.2-(10.4-r) # bevel of 45 degrees, roughly
            p=[o[j]+t[j]*r*math.cos(b)+s[j]*r*math.sin(b)+n[j]*h for j in range(3)]
            x,y,d=proj(p)
            best.append((math.hypot(x-PX,y-PY),i,k/2,r,["%.2f"%v for v in p],d))
best.sort(); 
for b in best[:6]: print(b)
