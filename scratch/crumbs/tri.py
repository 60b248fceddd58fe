import struct,sys
f=open(sys.argv[1],'rb').read(); X,Y,R=map(float,sys.argv[2:5])
v=open(sys.argv[1]+'.views','rb').read(); m=struct.unpack('32d',v[:256]); M,P=m[:16],m[16:]
def px(p):
    q=list(p)+[1]; e=[sum(q[i]*M[i*4+j] for i in range(4)) for j in range(4)]; c=[sum(e[i]*P[i*4+j] for i in range(4)) for j in range(4)]
    return (c[0]/c[3]+1)*632, 948-(c[1]/c[3]+1)*474, e[2]
o=1; n,=struct.unpack_from('Q',f,o); o+=8
for i in range(n):
    o+=24; k,=struct.unpack_from('Q',f,o); o+=8
    for t in range(k):
        c=[struct.unpack_from('6f4B',f,o+t*96+32*j) if 0 else struct.unpack_from('7f',f,o+t*96+32*j) for j in range(3)]
        q=[px(a[:3]) for a in c]
        if min(a[0] for a in q)<X+R and max(a[0] for a in q)>X-R and min(a[1] for a in q)<Y+R and max(a[1] for a in q)>Y-R:
            print(i,t,'depth %.1f'%q[0][2],' '.join('(%.3f %.3f %.3f | %.3f %.3f %.3f)'%a[:6] for a in c))
    o+=k*96; k,=struct.unpack_from('Q',f,o); o+=8+k*76
