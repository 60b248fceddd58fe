import zlib,struct
class Img:
    def __init__(s,path):
        d=open(path,'rb').read(); i=8; z=b''
        while i<len(d):
            n,t=struct.unpack('>I4s',d[i:i+8]); c=d[i+8:i+8+n]; i+=12+n
            if t==b'IHDR': s.width,s.height,_,ct=struct.unpack('>IIBB',c[:10]); s.b={2:3,6:4,0:1}[ct]
            elif t==b'IDAT': z+=c
        r=zlib.decompress(z); w=s.width*s.b; p=bytearray(w); s.rows=[]; b=s.b
        for y in range(s.height):
            f=r[y*(w+1)]; l=bytearray(r[y*(w+1)+1:(y+1)*(w+1)])
            if f==1:
                for x in range(b,w): l[x]=(l[x]+l[x-b])&255
            elif f==2:
                l=bytearray((a+c)&255 for a,c in zip(l,p))
            elif f==3:
                for x in range(w): l[x]=(l[x]+(((l[x-b] if x>=b else 0)+p[x])>>1))&255
            elif f==4:
                for x in range(w):
                    a=l[x-b] if x>=b else 0; u=p[x]; q=p[x-b] if x>=b else 0; e=a+u-q; pa,pb,pc=abs(e-a),abs(e-u),abs(e-q)
                    l[x]=(l[x]+(a if pa<=pb and pa<=pc else u if pb<=pc else q))&255
            s.rows.append(l); p=l
    def getpixel(s,xy): x,y=xy; return tuple(s.rows[y][x*s.b:x*s.b+3])
