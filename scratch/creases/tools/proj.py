# proj.py JOB X,Y,Z: pixel in the first view
import sys,math,re
sys.path.insert(0,'/work/desk/screen'); import nv
j=sys.argv[1]; v,ext=nv.view(j)
for e in ext:
    m=re.match(r'view.extent \*= ([\d.]+)f?;',e)
    if m: v[3]*=float(m[1])
k=v[3]/948; al=math.radians(-30); b=math.radians(50); c,s=math.cos(al),math.sin(al); y,z=math.cos(b),math.sin(b)
for p in sys.argv[2:]:
    X,Y,Z=[float(q)-w for q,w in zip(p.split(','),v)]
    print(j,p,'%.0f,%.0f'%(632+(X*c+Y*s)/k,474-(-X*s*y+Y*c*y+Z*z)/k),ext)
