import sys,math
# at.py x,y,z,ext,tilt,turn W H px py Z
v=list(map(float,sys.argv[1].split(',')));W,H,px,py,Z=map(float,sys.argv[2:7])
s=float(sys.argv[7]) if len(sys.argv)>7 else v[3]/H
t=math.radians(v[4]);u=math.radians(v[5])
sx=(px-W/2)*s;sy=(H/2-py)*s;dz=Z-v[2]
yp=(sy+math.sin(t)*dz)/math.cos(t)
print(v[0]+math.cos(u)*sx+math.sin(u)*yp, v[1]-math.sin(u)*sx+math.cos(u)*yp)
