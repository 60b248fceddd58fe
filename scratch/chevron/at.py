#!/usr/bin/env python3
# at.py CX,CY,CZ,EXTENT,TILT,TURN PX PY Z: the place of a pixel at a height
import sys,math
cx,cy,cz,e,ti,tu=map(float,sys.argv[1].split(',')); px,py,h=map(float,sys.argv[2:5])
k=e/948; u=(px-632)*k; v=(474-py)*k; a=math.radians(tu); b=math.radians(ti)
def rot(x,y,z):
    c,s=math.cos(-b),math.sin(-b); y,z=y*c-z*s,y*s+z*c
    c,s=math.cos(-a),math.sin(-a); return x*c-y*s,x*s+y*c,z
p=rot(u,v,0); d=rot(0,0,1); p=(p[0]+cx,p[1]+cy,p[2]+cz); t=(h-p[2])/d[2]
print(f"{p[0]+t*d[0]:.2f},{p[1]+t*d[1]:.2f},{h:g}")
