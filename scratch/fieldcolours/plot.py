#!/usr/bin/env python3
# plot.py LOG X Y RADIUS OUT.png [SPACING]: borders from above as FC_DEBUG printed them: red change, green level, blue follow; dots: border nails by kind
import sys,zlib,struct,math
log,X,Y,R,out=sys.argv[1],float(sys.argv[2]),float(sys.argv[3]),float(sys.argv[4]),sys.argv[5]
sp=float(sys.argv[6]) if len(sys.argv)>6 else None
S=700; px=[[(255,255,255)]*S for _ in range(S)]
def dot(x,y,r,c):
    u=int((x-X+R)/(2*R)*S); v=int((Y+R-y)/(2*R)*S)
    for j in range(v-r,v+r+1):
        for i in range(u-r,u+r+1):
            if 0<=i<S and 0<=j<S: px[j][i]=c
L=set(l for l in open(log,errors='ignore') if l.startswith('BORDER'))
P=[l.split() for l in L]
if not sp:
    xs=sorted(set(float(p[1]) for p in P)); sp=min(b-a for a,b in zip(xs,xs[1:]) if b-a>0.05)
col={'change':(220,0,0),'level':(0,160,0),'follow':(0,0,230)}
import colorsys
def kc(k): h=(int(k,16)*0.61803)%1; return tuple(int(255*c) for c in colorsys.hsv_to_rgb(h,0.35,0.95))
n=0
for p in P:
    x,y=float(p[1]),float(p[2])
    if abs(x-X)>R+1 or abs(y-Y)>R+1: continue
    n+=1; wx,wy=int(p[5]),int(p[6]); dot(x,y,6,kc(p[14])); dot(x+wx*sp,y+wy*sp,6,kc(p[15]))
for p in P:
    x,y=float(p[1]),float(p[2])
    if abs(x-X)>R+1 or abs(y-Y)>R+1: continue
    s=float(p[10]); dot(x+int(p[5])*sp*s,y+int(p[6])*sp*s,3,col[p[8]])
raw=b''.join(b'\0'+bytes(c for q in r for c in q) for r in px)
def ch(t,d): return struct.pack('>I',len(d))+t+d+struct.pack('>I',zlib.crc32(t+d))
open(out,'wb').write(b'\x89PNG\r\n\x1a\n'+ch(b'IHDR',struct.pack('>IIBBBBB',S,S,8,2,0,0,0))+ch(b'IDAT',zlib.compress(raw))+ch(b'IEND',b'')); print(n,sp)
