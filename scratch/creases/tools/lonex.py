import sys,math,re,functools
from png import Img
sys.path.insert(0,'/work/desk/screen'); import nv
@functools.cache
def view(j):
    v,ext=nv.view(j)
    for e in ext:
        m=re.match(r'view.extent \*= ([\d.]+)f?;',e)
        if m: v[3]*=float(m[1])
    return v
al=math.radians(-30); b=math.radians(50); c,s=math.cos(al),math.sin(al); y,z=math.cos(b),math.sin(b)
def at(j,p):
    v=view(j); k=v[3]/948; X,Y,Z=[float(q)-w for q,w in zip(p.split(','),v)]; return 632+(X*c+Y*s)/k,474-(-X*s*y+Y*c*y+Z*z)/k
@functools.cache
def pic(f,j):
    d={'r':'p/z','1':'p/z','0.96':'p/0.96','1.05':'p/1.05'}[f]
    return Img('/tmp/cr2/%s/%s-a.png'%(d,j))
def dark(f,j,p):
    im=pic(f,j); x,y=int(round(p[0])),int(round(p[1]))
    return any(max(im.getpixel((X,Y)))<90 for X in range(max(0,x-1),min(im.width,x+2)) for Y in range(max(0,y-1),min(im.height,y+2)))
out=[]
for l in open(sys.argv[1]):
    m=re.match(r'(\S+):(\S+) LONE len (\S+) mean (\S+) ends (\d+) from (\S+) to (\S+)',l)
    if not m: continue
    f,j,g,me,n,p,q=m.groups()
    if f=='0.96' and j[0]=='A': continue
    try: P,Q=at(j,p),at(j,q)
    except Exception: continue
    if n=='1': continue
    if dark(f,j,P) and dark(f,j,Q): out.append((j,f,'%.0f,%.0f'%P,'%.0f,%.0f'%Q,'px %.0f'%math.dist(P,Q),'len',g,'mean',me,p))
for o in out: print(*o)
