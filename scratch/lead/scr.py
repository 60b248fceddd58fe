# copies /work/desk into /tmp/scr/scratch without what is large or of this machine
import os,shutil
src='/work/desk'; dst='/tmp/scr/scratch'; shutil.rmtree(dst,ignore_errors=True)
for r,ds,fs in os.walk(src):
    ds[:]=[d for d in ds if d not in('queue','.git') and not os.path.islink(os.path.join(r,d))]
    for f in fs:
        p=os.path.join(r,f)
        if os.path.islink(p) or os.path.getsize(p)>200000: continue
        b=open(p,'rb').read(4)
        if b==b'\x7fELF' or f.endswith(('.png','.o','.log','.ppm','.a','.so')) : continue
        q=os.path.join(dst,os.path.relpath(p,src)); os.makedirs(os.path.dirname(q),exist_ok=True); shutil.copy2(p,q)
