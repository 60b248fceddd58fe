# at.py VIEW SUM PX,PY...: place on the cone r + z = SUM
import math,sys
cx,cy,cz,ext,tilt,turn=map(float,sys.argv[1].split(','))
S=float(sys.argv[2])
for a in sys.argv[3:]:
    px,py=map(float,a.split(','))
    def at(Z):
        f=ext/948; dx=(px-632)*f; dy=(474-py)*f; s=math.sin(math.radians(-tilt)); c=math.cos(math.radians(-tilt))
        t=math.radians(-turn); z=Z-cz; yr=(dy-s*z)/c
        return dx*math.cos(t)-yr*math.sin(t)+cx, dx*math.sin(t)+yr*math.cos(t)+cy
    best=min((abs(math.hypot(*at(z/1000))+z/1000-S),z/1000) for z in range(int(1000*(S-4.2)),int(1000*(S-2.5))))
    x,y=at(best[1]); print(a,"%.3f,%.3f,%.3f  r%.3f a%.1f"%(x,y,best[1],math.hypot(x,y),math.degrees(math.atan2(y,x))), "err",round(best[0],3))
