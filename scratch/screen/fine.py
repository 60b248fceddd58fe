# fine.py: finds pictures that others drew with half the nail distance (by the logs beside their folders), links the newest of each job into /tmp/screen/2
import re,glob,os
base={}
for f in ['/tmp/p0.log','/tmp/newz/f.log','/tmp/newz/b.log']:
    if os.path.exists(f):
        for l in open(f,errors='ignore'):
            m=re.match(r'([AB]\d+) nails ([\d.]+)',l)
            if m: base[m[1]]=float(m[2])
best={}
for f in set(glob.glob('/tmp/*.log')+glob.glob('/tmp/*/*.log')+glob.glob('/tmp/*/*/*.log')):
    if f.startswith('/tmp/screen'): continue
    d=f[:-4]
    if not os.path.isdir(d): continue
    last={}
    for l in open(f,errors='ignore'):
        m=re.match(r'([AB]\d+) nails ([\d.]+)',l)
        if m: last[m[1]]=float(m[2])
    for j,n in last.items():
        p=f'{d}/{j}-a.png'
        if j in base and abs(n-base[j]/2)<=0.0011 and os.path.exists(p):
            t=os.path.getmtime(p)
            if t>best.get(j,(0,))[0]: best[j]=(t,p)
os.makedirs('/tmp/screen/2',exist_ok=True)
import time
for j,(t,p) in sorted(best.items()):
    q=f'/tmp/screen/2/{j}-a.png'
    if os.path.lexists(q): continue
    os.link(p,q) if os.stat(p).st_dev==os.stat('/tmp/screen').st_dev else os.symlink(p,q)
print(len(base),len(best)); print(' '.join(f'{j}:{time.strftime("%d/%H:%M",time.localtime(t))}' for j,(t,p) in sorted(best.items())))
