# inpix.py TEXT KEY JOB PX PY R: chosen lines near a pixel
import sys,math,re
sys.path.insert(0,'/work/desk/screen'); import nv
t,key,j,px,py,r=sys.argv[1:7]; px,py,r=map(float,(px,py,r)); v,ext=nv.view(j)
for e in ext:
    m=re.match(r'view.extent \*= ([\d.]+)f?;',e)
    if m: v[3]*=float(m[1])
k=v[3]/948; al=math.radians(-30); b=math.radians(50); c,s=math.cos(al),math.sin(al); y,z=math.cos(b),math.sin(b)
def at(p):
    X,Y,Z=[float(q)-w for q,w in zip(p.split(','),v)]; return 632+(X*c+Y*s)/k,474-(-X*s*y+Y*c*y+Z*z)/k
for l in open(t):
    if l.startswith(key+':'+j+' '):
        f=l.split(); a,b2=at(f[1]),at(f[2]); m=((a[0]+b2[0])/2,(a[1]+b2[1])/2)
        if math.dist(m,(px,py))<r or math.dist(a,(px,py))<r: print('(%.1f,%.1f)-(%.1f,%.1f)'%(a+b2),*f[1:])
