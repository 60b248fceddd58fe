# at.py VIEW Z : point on z plane at the view's middle
import sys,math
v=[float(a) for a in sys.argv[1].split('@')[1].split(',')]; z=float(sys.argv[2])
ti,tu=math.radians(v[4]),math.radians(v[5]); y,zz=-math.sin(-ti),math.cos(-ti)
d=(y*math.sin(tu),y*math.cos(tu),zz); t=(z-v[2])/d[2]; print(f"{v[0]+t*d[0]:.2f},{v[1]+t*d[1]:.2f},{z}")
