#!/usr/bin/env python3
# at.py SAVED PX PY: the nearest vertices of visible triangles at a pixel, front first
import subprocess,sys,re
out=subprocess.run(['/tmp/ar/near',sys.argv[1],sys.argv[2],sys.argv[3],sys.argv[4] if len(sys.argv)>4 else '0.3'],capture_output=True,text=True).stdout
px,py=float(sys.argv[2]),float(sys.argv[3]); v=set()
for l in out.splitlines():
    z=float(l.split('z')[1].split('|')[0])
    for m in re.findall(r'\(([-\d. ]+) n ([-\d. ]+) s ([-\d. ]+)\)',l):
        s=[float(a) for a in m[2].split()]; d=((s[0]-px)**2+(s[1]-py)**2)**.5
        v.add((round(z,2),round(d,2),m[0],m[2]))
z0=min(a[0] for a in v)
for a in sorted(v,key=lambda a:a[1])[:8]: print(a)
