import math,sys
# place on the plane z=Z of a pixel
cx,cy,cz,ext,tilt,turn=map(float,sys.argv[1].split(',')); px,py,Z=map(float,sys.argv[2:5])
f=ext/1200; dx=(px-800)*f; dy=(600-py)*f; s=math.sin(math.radians(-tilt)); c=math.cos(math.radians(-tilt))
t=math.radians(-turn); z=Z-cz; yr=(dy-s*z)/c
x=dx*math.cos(t)-yr*math.sin(t)+cx; y=dx*math.sin(t)+yr*math.cos(t)+cy
print("%.3f,%.3f,%.3f  r%.3f a%.1f"%(x,y,Z,math.hypot(x,y),math.degrees(math.atan2(y,x))))
