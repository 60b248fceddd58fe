import struct,sys,collections,math
from array import array
def load(f):
    """strokes once each: edge -> (length, sharpness, hollow, angle, colours equal)"""
    d=open(f,'rb').read(); i=0; out={}; n0=0
    while i<len(d):
        n,first,count=struct.unpack_from('<3Q',d,i); i+=24
        sight=struct.unpack_from('<6f',d,i); i+=24; cos=struct.unpack_from('<f',d,i)[0]; i+=4
        for k in range(first,first+count):
            v=struct.unpack_from('<8f?3x6f8B2f',d,i+76*k)
            f0=v[9:12]; f1=v[12:15]
            l0=math.dist(f0,(0,0,0)); l1=math.dist(f1,(0,0,0))
            c=sum(a*b for a,b in zip(f0,f1))/(l0*l1) if l0*l1 else 1
            out[v[0:6]]=(v[6],v[7],v[8],math.degrees(math.acos(max(-1,min(1,c)))),v[15:19]==v[19:23])
        i+=76*n
    return out
