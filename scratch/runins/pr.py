# pr.py VIEW X,Y,Z... -> pixel
import math,sys
cx,cy,cz,ext,tilt,turn=map(float,sys.argv[1].split(','))
T=math.radians(tilt); t=math.radians(turn)
for a in sys.argv[2:]:
    X,Y,Z=map(float,a.split(',')); X-=cx;Y-=cy;Z-=cz
    x=math.cos(t)*X-math.sin(t)*Y; y0=math.sin(t)*X+math.cos(t)*Y
    y=math.cos(T)*y0-math.sin(T)*Z; f=948/ext
    print(a,"%.1f,%.1f"%(632+x*f,474-y*f))
