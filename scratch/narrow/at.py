import sys,math
# at.py sizex sizey sizez px py turn z
sx,sy,sz,px,py,turn,z=map(float,sys.argv[1:8])
c=(sx/2,sy/2,sz/2); ext=.85*math.sqrt(sx*sx+sy*sy+sz*sz); s=ext/750
X=(px-500)*s; Y=(375-py)*s
t=math.radians(-50); r=math.radians(turn); dz=z-c[2]
# eye = Rx(t)*Rz(r)*(p-c); Rz: x'=cx-sy; y'=sx+cy; Rx: y''=ct*y'-st*z
yp=(Y+math.sin(t)*dz)/math.cos(t)
dx=math.cos(r)*X+math.sin(r)*yp; dy=-math.sin(r)*X+math.cos(r)*yp
print(c[0]+dx,c[1]+dy)
