import math,sys
def at(px,py,ext,c,turn,R):
    f=ext/750; dx=(px-500)*f; dy=(375-py)*f
    xr=dx; yr=-math.sqrt(R*R-dx*dx)
    z=(dy-0.5*yr)/0.8660254
    t=math.radians(-turn)
    return "%.2f,%.2f,%.2f"%(xr*math.cos(t)-yr*math.sin(t)+c[0], xr*math.sin(t)+yr*math.cos(t)+c[1], z+c[2])
px,py,ext,cz,turn=map(float,sys.argv[1:6]); R=float(sys.argv[6]) if len(sys.argv)>6 else 10.8
print(at(px,py,ext,(0,0,cz),turn,R))
