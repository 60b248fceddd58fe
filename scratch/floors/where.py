# where.py VIEW PX PY [RADIUS | z=HEIGHT]: the place under a pixel (1600 x 1200) of a near view, on a round bar of that radius, or list along the line of sight
import sys, math
c=[float(v) for v in sys.argv[1].split('@')[-1].split(',')]; px,py=float(sys.argv[2]),float(sys.argv[3])
h=c[3]; x=(px-800)/1200*h; y=(600-py)/1200*h
t,u=math.radians(-c[4]),math.radians(-c[5])
def at(z):
    Y=y*math.cos(t)-z*math.sin(t); Z=y*math.sin(t)+z*math.cos(t)
    return (c[0]+x*math.cos(u)-Y*math.sin(u), c[1]+x*math.sin(u)+Y*math.cos(u), c[2]+Z)
if len(sys.argv)>4:
    want=sys.argv[4]; isz=want.startswith('z='); want=float(want[2:] if isz else want)
    f=lambda z:(at(z)[2] if isz else math.hypot(*at(z)[:2]))-want
    z=60.
    while z>-60 and f(z)*f(z-0.01)>0: z-=0.01
    print('%.3f,%.3f,%.3f'%at(z))
else:
    for k in range(-20,21): print(k/20*h, '%.3f,%.3f,%.3f'%at(k/20*h))
