import sys,math,zlib,struct
from slice import seg
# draw.py OUT.png PREFIX ANGLE... : mesh green, picture red, half planes side by side
W=420;H=560
S=22
out,pre=sys.argv[1:3]; angs=[float(a) for a in sys.argv[3:]]
w=W*len(angs); img=bytearray(b'\xff'*(w*H*3))
def line(x0,y0,x1,y1,col,off):
    n=int(max(abs(x1-x0),abs(y1-y0))*1.5)+1
    for i in range(n+1):
        x=int(x0+(x1-x0)*i/n)+off[0]; y=int(y0+(y1-y0)*i/n)+off[1]
        if 0<=x<w and 0<=y<H: img[3*(y*w+x):3*(y*w+x)+3]=bytes(col)
for k,a in enumerate(angs):
    for ext,col,o in (('.mesh',(0,160,0),(0,0)),('.pic',(220,0,0),(1,1))):
        for (p,q) in seg(pre+ext,math.radians(a)):
            if p[0]<0 and q[0]<0: continue
            f=lambda p:(p[0]*S*1.5+8+k*W, H/2-p[1]*S*1.5)
            line(*f(p),*f(q),col,o)
def ch(t,d): return struct.pack('>I',len(d))+t+d+struct.pack('>I',zlib.crc32(t+d))
raw=b''.join(b'\0'+bytes(img[3*y*w:3*(y+1)*w]) for y in range(H))
open(out,'wb').write(b'\x89PNG\r\n\x1a\n'+ch(b'IHDR',struct.pack('>IIBBBBB',w,H,8,2,0,0,0))+ch(b'IDAT',zlib.compress(raw))+ch(b'IEND',b''))
