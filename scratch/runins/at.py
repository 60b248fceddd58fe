# at.py CX,CY,CZ,EXTENT,TILT,TURN Z PX,PY... : place at height Z a pixel shows (or r=R for cylinder about z axis: near side)
import math,sys
cx,cy,cz,ext,tilt,turn=map(float,sys.argv[1].split(','))
T=math.radians(tilt); t=math.radians(turn)
def at(px,py,Z):
    f=ext/948; dx=(px-632)*f; dy=(474-py)*f
    y0=(dy+math.sin(T)*(Z-cz))/math.cos(T); x0=dx
    return cx+math.cos(t)*x0+math.sin(t)*y0, cy-math.sin(t)*x0+math.cos(t)*y0
z=sys.argv[2]
for a in sys.argv[3:]:
    px,py=map(float,a.split(','))
    if z[0]=='r':
        R=float(z[1:]); 
        # nearest to the viewer: highest depth
        best=None
        for k in range(-40000,80000):
            Z=k/500; x,y=at(px,py,Z); d=math.hypot(x,y)-R
            if best is not None and best*d<=0: print(a,"%.3f,%.3f,%.3f angle %.1f"%(x,y,Z,math.degrees(math.atan2(y,x))))
            best=d
    else:
        x,y=at(px,py,float(z)); print(a,"%.3f,%.3f,%s"%(x,y,z))
