import sys,math,re,functools
sys.path.insert(0,'/work/desk/screen'); import nv
@functools.cache
def view(j):
    v,ext=nv.view(j)
    for e in ext:
        m=re.match(r'view.extent \*= ([\d.]+)f?;',e)
        if m: v[3]*=float(m[1])
    return v,any('extent *=' not in e for e in ext)
al=math.radians(-30); b=math.radians(50); c,s=math.cos(al),math.sin(al); y,z=math.cos(b),math.sin(b)
def at(j,p):
    v,o=view(j); k=v[3]/948; X,Y,Z=[float(q)-w for q,w in zip(p.split(','),v)]; return 632+(X*c+Y*s)/k,474-(-X*s*y+Y*c*y+Z*z)/k
seen=set()
for l in open(sys.argv[1]):
    m=re.match(r'(\S+):(\S+) GAP (\S+) least (\S+) from (\S+) to (\S+) end (\d) straight (\S+)',l)
    f,j,g,le,p,q,e,st=m.groups()
    try: P,Q=at(j,p),at(j,q)
    except Exception: continue
    d=math.dist(P,Q)
    if d>=1.5:
        k=(f,j,round(P[0]/4),round(P[1]/4))
        if k in seen: continue
        seen.add(k); print('%.1f %s %s %.0f,%.0f len %s least %s end %s from %s'%(d,f,j,P[0],P[1],g,le,e,p))
