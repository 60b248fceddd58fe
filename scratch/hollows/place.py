# place.py JOB@X,Y,Z,SIZE,TILT,TURN PX PY HEIGHT: the place at that height under a pixel
import sys,subprocess,math
j,v=sys.argv[1].split('@'); px,py,h=map(float,sys.argv[2:5])
o=subprocess.run(['/work/desk/calmer/near',j,v,str(px),str(py),'1'],capture_output=True,text=True).stdout.strip().split('@')[1].split(',')
x,y,z,e,ti,tu=map(float,o)
B=math.radians(-ti);A=-math.radians(tu)
d=(math.sin(B)*math.sin(A),-math.sin(B)*math.cos(A),math.cos(B))
t=(h-z)/d[2]; print('%.3f,%.3f,%.3f'%(x+t*d[0],y+t*d[1],h))
