# crop.py OLD NEW OUT: the most changed window of two pictures, side by side, eight times as large
import sys, subprocess, zlib, struct, collections
def read(f):
    d=subprocess.run(['convert',f,'ppm:-'],capture_output=True).stdout
    t=d.split(None,4); w,h=int(t[1]),int(t[2]); return w,h,d[-w*h*3:]
w,h,a=read(sys.argv[1]); _,_,b=read(sys.argv[2]); s=int(sys.argv[4]) if len(sys.argv)>4 else 80; z=800//s
c=collections.Counter()
for i in range(w*h):
    if abs(a[3*i]-b[3*i])+abs(a[3*i+1]-b[3*i+1])+abs(a[3*i+2]-b[3*i+2])>24: c[(i%w//40,i//w//40)]+=1
if not c: print('same'); sys.exit()
(x,y),n=c.most_common(1)[0]; x=max(0,min(x*40+20-s//2,w-s)); y=max(0,min(y*40+20-s//2,h-s)); print(n,sum(c.values()),x,y)
rows=[]
for j in range(s):
    r=b''
    for p in (a,b):
        for i in range(s): k=3*((y+j)*w+x+i); r+=p[k:k+3]*z
        r+=b'\xff\0\0'*4
    rows+= [b'\0'+r]*z
W=(s*z+4)*2; H=s*z
ch=lambda t,d: struct.pack('>I',len(d))+t+d+struct.pack('>I',zlib.crc32(t+d))
open(sys.argv[3],'wb').write(b'\x89PNG\r\n\x1a\n'+ch(b'IHDR',struct.pack('>IIBBBBB',W,H,8,2,0,0,0))+ch(b'IDAT',zlib.compress(b''.join(rows)))+ch(b'IEND',b''))
