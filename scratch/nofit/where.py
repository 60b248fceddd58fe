# where.py VIEW PX PY W H EXPR : first place along the line of sight from the eye where EXPR (x,y,z) changes sign
import sys, math
c=[float(v) for v in sys.argv[1].split('@')[-1].split(',')]; px,py,W,H=map(float,sys.argv[2:6])
h=c[3]; X=(px-W/2)/H*h; Y=(H/2-py)/H*h
t,u=math.radians(-c[4]),math.radians(-c[5])
def at(z):
    y=Y*math.cos(t)-z*math.sin(t); Z=Y*math.sin(t)+z*math.cos(t)
    return (c[0]+X*math.cos(u)-y*math.sin(u), c[1]+X*math.sin(u)+y*math.cos(u), c[2]+Z)
f=eval('lambda x,y,z:'+sys.argv[6]); z=60.
while z>-60 and f(*at(z))*f(*at(z-0.01))>0: z-=0.01
print('%.3f,%.3f,%.3f'%at(z))
