import math,sys
cx,cy,cz,ext,tilt,turn=map(float,sys.argv[1].split(','))
Z=float(sys.argv[2])
for a in sys.argv[3:]:
    px,py=map(float,a.split(','))
    f=ext/948; dx=(px-632)*f; dy=(474-py)*f; s=math.sin(math.radians(-tilt)); c=math.cos(math.radians(-tilt))
    t=math.radians(-turn); z=Z-cz; yr=(dy-s*z)/c
    x=dx*math.cos(t)-yr*math.sin(t)+cx; y=dx*math.sin(t)+yr*math.cos(t)+cy
    print(a,"%.3f,%.3f,%.3f  r%.3f a%.1f"%(x,y,Z,math.hypot(x,y),math.degrees(math.atan2(y,x))))
