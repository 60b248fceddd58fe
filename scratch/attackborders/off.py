# off.py LIBRARY OUT: a copy of the library in which SmoothBorders does nothing
import subprocess,sys,os
f,out=sys.argv[1:]
n=subprocess.run(['nm','-C',f],capture_output=True,text=True).stdout
a=int([l for l in n.splitlines() if l.endswith('SmoothBorders(Verifier::Dual::Surface&, float)')][0].split()[0],16)
for l in subprocess.run(['readelf','-lW',f],capture_output=True,text=True).stdout.splitlines():
    p=l.split()
    if p and p[0]=='LOAD':
        off,va,_,fs=[int(x,16) for x in p[1:5]]
        if va<=a<va+fs: o=a-va+off
b=bytearray(open(f,'rb').read()); b[o]=0xC3
os.makedirs(os.path.dirname(out),exist_ok=True); open(out,'wb').write(b)
