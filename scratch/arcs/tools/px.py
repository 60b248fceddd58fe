#!/usr/bin/env python3
# px.py SAVED PX PY [R]: the corners of the front triangles at a pixel (those that cover it), nearest first
import subprocess,sys,re
out=subprocess.run(['/tmp/ar/near',sys.argv[1],sys.argv[2],sys.argv[3],'0.01'],capture_output=True,text=True).stdout
px,py=float(sys.argv[2]),float(sys.argv[3]); r=[]
for l in out.splitlines():
    m=re.findall(r'\(([-\d. ]+) n ([-\d. ]+) s ([-\d. ]+)\)',l)
    p=[tuple(map(float,a[2].split())) for a in m]
    c=[(p[(i+1)%3][0]-p[i][0])*(py-p[i][1])-(p[(i+1)%3][1]-p[i][1])*(px-p[i][0]) for i in range(3)]
    if all(x>=0 for x in c) or all(x<=0 for x in c): r.append((float(l.split('z')[1].split('|')[0]),[(a[0],a[1],a[2]) for a in m]))
for z,m in sorted(r)[:2]: print(z,*m,sep='\n   ')
