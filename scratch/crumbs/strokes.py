# strokes.py RECORD X Y RX RY: strokes near a pixel with their ends in pixels
import struct,sys
f=open(sys.argv[1],'rb').read(); X,Y,RX,RY=map(float,sys.argv[2:6])
v=open(sys.argv[1]+'.views','rb').read(); m=struct.unpack('32d',v[:256]); M,P=m[:16],m[16:]
def px(p):
    q=list(p)+[1]; e=[sum(q[i]*M[i*4+j] for i in range(4)) for j in range(4)]; c=[sum(e[i]*P[i*4+j] for i in range(4)) for j in range(4)]
    return (c[0]/c[3]+1)*632, 948-(c[1]/c[3]+1)*474
TS,SS=int(sys.argv[6]),int(sys.argv[7])
o=1; n,=struct.unpack_from('Q',f,o); o+=8
for i in range(n):
    o+=24; k,=struct.unpack_from('Q',f,o); o+=8+k*TS
    k,=struct.unpack_from('Q',f,o); o+=8
    for s in range(k):
        e=struct.unpack_from('6f',f,o+s*SS)
        a=px(e[:3]); b=px(e[3:])
        if min(a[0],b[0])<X+RX and max(a[0],b[0])>X-RX and min(a[1],b[1])<Y+RY and max(a[1],b[1])>Y-RY: print('piece %d  %.2f,%.2f  %.2f,%.2f   (%.4f %.4f %.4f) (%.4f %.4f %.4f)'%(i,*a,*b,*e))
    o+=k*SS
