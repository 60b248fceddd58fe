import sys,math,zlib,struct
a=sys.argv[1]
fs=["/tmp/gaps/oldl."+a,"/tmp/gaps/"+(sys.argv[2] if len(sys.argv)>2 else "new")+"."+a]
Z=float(sys.argv[3]);W=1800;H=700;T=2*H+10
buf=bytearray(b'\xff'*(3*W*T))
def px(x,y,c):
    x=int(x);y=int(y)
    if 0<=x<W and 0<=y<T: buf[3*(y*W+x):3*(y*W+x)+3]=bytes(c)
def line(p,q,c):
    n=int(max(abs(p[0]-q[0]),abs(p[1]-q[1])))+1
    for i in range(n+1):
        x=p[0]+(q[0]-p[0])*i/n;y=p[1]+(q[1]-p[1])*i/n
        px(x,y,c);px(x,y+1,c)
for k,f in enumerate(fs):
    for l in open(f):
        t0,z0,r0,t1,z1,r1=map(float,l.split())
        if not(Z<z0<Z+7): continue
        if t1-t0>3:t1-=2*math.pi
        if t0-t1>3:t0-=2*math.pi
        P=lambda t,z:((t+math.pi)/2/math.pi*W,k*(H+10)+(Z+7-z)/7*H)
        p=P(t0,z0);q=P(t1,z1)
        line(p,q,(200,0,0))
        for e in(p,q):
            for dx in(-2,-1,0,1,2):
                for dy in(-2,-1,0,1,2): px(e[0]+dx,e[1]+dy,(0,0,0))
raw=b''.join(b'\0'+bytes(buf[3*W*y:3*W*(y+1)]) for y in range(T))
ch=lambda t,d:struct.pack('>I',len(d))+t+d+struct.pack('>I',zlib.crc32(t+d))
open("/tmp/gaps/unroll.png","wb").write(b'\x89PNG\r\n\x1a\n'+ch(b'IHDR',struct.pack('>IIBBBBB',W,T,8,2,0,0,0))+ch(b'IDAT',zlib.compress(raw))+ch(b'IEND',b''))
