#!/usr/bin/env python3
# px.py SAVED PX PY [R]: front triangles within R pixels of a pixel, nearest to the eye first, without those hidden far behind
import subprocess,sys,re
r=sys.argv[4] if len(sys.argv)>4 else '0.01'
out=subprocess.run(['/tmp/thorns/near',sys.argv[1],sys.argv[2],sys.argv[3],r],capture_output=True,text=True).stdout
rows=[]
for l in out.splitlines():
    rows.append((float(l.split('z')[1].split('|')[0]),l))
rows.sort(); z0=rows[0][0]
for z,l in rows:
    if z<z0+0.004: print(l)
