# zoomv.py SAVED.views JOB PX PY TIMES: near view string with same tilt/turn (-50,30), middle at the pixel
import struct,sys,math
d=open(sys.argv[1],'rb').read(); m=struct.unpack('32d',d[:256]); M=m[:16]; P=m[16:]
px,py,t=float(sys.argv[3]),float(sys.argv[4]),float(sys.argv[5])
vx=((px/1264*2-1)-P[12])/P[0]-M[12]; vy=((1-2*py/948)-P[13])/P[5]-M[13]; 
# eye depth 0 -> view z anything: choose vz so that M[14] centre... place = R^T (v - T)
vz=0-M[14]
# view z centre: keep the centre's depth
x=M[0]*vx+M[1]*vy+M[2]*vz; y=M[4]*vx+M[5]*vy+M[6]*vz; z=M[8]*vx+M[9]*vy+M[10]*vz
e=2/P[5]/t*1.0
print(f"{sys.argv[2]}@{x:.3f},{y:.3f},{z:.3f},{e:.4f},-50,30")
