import sys,math,zlib,struct
# plot.py FILE FILE OUT.png [FROM DEGREES]: lines near the end, unrolled
W,H=1800,1000; img=bytearray(b'\xff'*(W*H*3))
def dot(x,y,c):
    x=int(x);y=int(y)
    if 0<=x<W and 0<=y<H: img[3*(y*W+x):3*(y*W+x)+3]=c
f=float(sys.argv[4]) if len(sys.argv)>4 else 0; d=float(sys.argv[5]) if len(sys.argv)>5 else 360
for k,fn in enumerate(sys.argv[1:3]):
    for l in open(fn):
        a=list(map(float,l.split())); p=[]
        for x,y,z in (a[:3],a[3:]): p.append((math.degrees(math.atan2(y,x))+180, z, math.hypot(x,y)))
        if abs(p[0][0]-p[1][0])>100 or p[0][1]<9.2: continue
        x0,x1=[(q[0]-f)*W/d for q in p]; y0,y1=[(10-q[1])*600+k*500+5 for q in p]
        n=int(max(abs(x1-x0),abs(y1-y0)))+1
        for i in range(n+1):
            x=x0+(x1-x0)*i/n; y=y0+(y1-y0)*i/n
            c=b'\0\0\0' if p[0][2]<2.95 else b'\xff\0\0'
            dot(x,y,c); dot(x,y+1,c)
raw=b''.join(b'\0'+bytes(img[3*W*y:3*W*(y+1)]) for y in range(H))
ch=lambda t,b: struct.pack('>I',len(b))+t+b+struct.pack('>I',zlib.crc32(t+b))
open(sys.argv[3],'wb').write(b'\x89PNG\r\n\x1a\n'+ch(b'IHDR',struct.pack('>IIBBBBB',W,H,8,2,0,0,0))+ch(b'IDAT',zlib.compress(raw))+ch(b'IEND',b''))
