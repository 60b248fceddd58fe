import math,sys
cx,cy,cz,ext,tilt,turn=map(float,sys.argv[1].split(',')); px,py,Z=map(float,sys.argv[2:5]); W,H=(float(sys.argv[5]),float(sys.argv[6])) if len(sys.argv)>5 else (1264,948)
f=ext/H; dx=(px-W/2)*f; dy=(H/2-py)*f; s=math.sin(math.radians(-tilt)); c=math.cos(math.radians(-tilt))
t=math.radians(-turn); z=Z-cz; yr=(dy-s*z)/c
x=dx*math.cos(t)-yr*math.sin(t)+cx; y=dx*math.sin(t)+yr*math.cos(t)+cy
print("%.3f,%.3f,%.3f  r%.3f a%.1f"%(x,y,Z,math.hypot(x,y),math.degrees(math.atan2(y,x))))
