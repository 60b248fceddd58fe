# top.py FILE FILE OUT.png LEAST_Z SCALE CX CY: from above, side by side
import sys,math,zlib,struct
W,H=1800,900; img=bytearray(b'\xff'*(W*H*3))
zl,sc,cx,cy=map(float,sys.argv[4:8])
for k,fn in enumerate(sys.argv[1:3]):
    for l in open(fn):
        a=list(map(float,l.split()))
        if min(a[2],a[5])<zl: continue
        x0,y0,x1,y1=[(a[0]-cx)*sc+450,450-(a[1]-cy)*sc,(a[3]-cx)*sc+450,450-(a[4]-cy)*sc]
        n=int(max(abs(x1-x0),abs(y1-y0)))+1
        for i in range(n+1):
            x=int(x0+(x1-x0)*i/n); y=int(y0+(y1-y0)*i/n)
            if 0<=x<900 and 0<=y<H: p=3*(y*W+x+k*900); img[p:p+3]=b'\0\0\0'
raw=b''.join(b'\0'+bytes(img[3*W*y:3*W*(y+1)]) for y in range(H))
ch=lambda t,b: struct.pack('>I',len(b))+t+b+struct.pack('>I',zlib.crc32(t+b))
open(sys.argv[3],'wb').write(b'\x89PNG\r\n\x1a\n'+ch(b'IHDR',struct.pack('>IIBBBBB',W,H,8,2,0,0,0))+ch(b'IDAT',zlib.compress(raw))+ch(b'IEND',b''))
