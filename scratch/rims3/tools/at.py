# at.py VIEWSFILE PX PY Z [axis]: place on plane z=Z
import struct,sys
d=open(sys.argv[1],'rb').read(); m=struct.unpack('32d',d[:256]); M=m[:16]; P=m[16:]
px,py,z=map(float,sys.argv[2:5])
vx=((px/1264*2-1)-P[12])/P[0]; vy=((1-2*py/948)-P[13])/P[5]
# view = M*(x,y,z,1) columns
a,b=M[0],M[4]; c,e=M[1],M[5]
r1=vx-M[8]*z-M[12]; r2=vy-M[9]*z-M[13]
det=a*e-b*c
print((r1*e-b*r2)/det,(a*r2-c*r1)/det,z)
