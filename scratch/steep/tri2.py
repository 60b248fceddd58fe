# tri2.py FILE OUT cx cy angle s0 s1 v0 v1 [plan|z]: s along direction angle (deg) through (cx,cy); e square to it
import sys,math,zlib,struct
f,out=sys.argv[1:3]; cx,cy,t,s0,s1,v0,v1=map(float,sys.argv[3:10]); mode=sys.argv[10]; t=math.radians(t)
d=(math.cos(t),math.sin(t)); n=(math.sin(t),-math.cos(t))
W,H=1400,900
img=[bytearray(b'\xff\xff\xff'*W) for _ in range(H)]
seen=set(); k2=math.radians(30)
for l in open(f):
    if not l.startswith('T '): continue
    v=[float(x) for x in l.split()[1:]]
    key=tuple(v)
    if key in seen: continue
    seen.add(key)
    P=[]
    for c in range(3):
        x,y,z,a,b,g=v[1+6*c:7+6*c]
        e=(x-cx)*n[0]+(y-cy)*n[1]; s=(x-cx)*d[0]+(y-cy)*d[1]
        light=0.5+0.5*(a*d[0]+b*d[1])*0.7+0.35*g
        P.append(((s-s0)/(s1-s0)*W,((e if mode=='plan' else z)-v0)/(v1-v0)*H,light))
    if max(p[0] for p in P)<0 or min(p[0] for p in P)>W or max(p[1] for p in P)<0 or min(p[1] for p in P)>H: continue
    if min(v[3],v[9],v[15])<1: continue
    (x0,y0,a0),(x1,y1,a1),(x2,y2,a2)=P
    D=(x1-x0)*(y2-y0)-(x2-x0)*(y1-y0)
    if abs(D)<1: continue
    ls=[math.hypot(x2-x1,y2-y1),math.hypot(x2-x0,y2-y0),math.hypot(x1-x0,y1-y0)]
    K=int(v[0]); col=[(1,.5,.5),(.5,1,.5),(.5,.5,1),(1,1,.5),(.5,1,1),(1,.5,1)][K%6]
    for Y in range(max(0,int(min(y0,y1,y2))),min(H-1,int(max(y0,y1,y2)))+1):
        for X in range(max(0,int(min(x0,x1,x2))),min(W-1,int(max(x0,x1,x2)))+1):
            w1=((X-x0)*(y2-y0)-(x2-x0)*(Y-y0))/D; w2=((x1-x0)*(Y-y0)-(X-x0)*(y1-y0))/D; w0=1-w1-w2
            if min(w0,w1,w2)<0: continue
            ed=min(w*abs(D)/L for w,L in zip((w0,w1,w2),ls))
            g=max(0,min(255,(w0*a0+w1*a1+w2*a2)*255))
            img[Y][3*X:3*X+3]=bytes((0,0,160) if ed<1 else tuple(int(g*q) for q in col))
raw=b''.join(b'\0'+bytes(r) for r in img)
ch=lambda t,b: struct.pack('>I',len(b))+t+b+struct.pack('>I',zlib.crc32(t+b))
open(out,'wb').write(b'\x89PNG\r\n\x1a\n'+ch(b'IHDR',struct.pack('>IIBBBBB',W,H,8,2,0,0,0))+ch(b'IDAT',zlib.compress(raw))+ch(b'IEND',b''))
