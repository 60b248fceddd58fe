# at.py "0,0,59,10,-80,20" PX PY RADIUS: the place on a cylinder about Z that a pixel (of 1600 x 1200) of a near view shows
import math,sys
cx,cy,cz,ext,tilt,turn=map(float,sys.argv[1].split(',')); px,py,R=map(float,sys.argv[2:5])
f=ext/1200; dx=(px-800)*f; dy=(600-py)*f; s=math.sin(math.radians(-tilt)); c=math.cos(math.radians(-tilt))
t=math.radians(-turn); yr=-math.sqrt(R*R-dx*dx); z=(dy-c*yr)/s
print("%.3f,%.3f,%.3f"%(dx*math.cos(t)-yr*math.sin(t)+cx, dx*math.sin(t)+yr*math.cos(t)+cy, z+cz))
