import zlib,struct,sys
def read(f):
    d=open(f,'rb').read(); p=8; idat=b''
    while p<len(d):
        n,t=struct.unpack('>I4s',d[p:p+8]); c=d[p+8:p+8+n]; p+=12+n
        if t==b'IHDR': w,h,bd,ct=struct.unpack('>IIBB',c[:10])
        if t==b'IDAT': idat+=c
    raw=zlib.decompress(idat); b={2:3,6:4,0:1}[ct]; rows=[]; prev=bytearray(w*b); q=0
    for y in range(h):
        ft=raw[q]; r=bytearray(raw[q+1:q+1+w*b]); q+=1+w*b
        for i in range(w*b):
            a=r[i-b] if i>=b else 0; u=prev[i]; c=prev[i-b] if i>=b else 0
            if ft==1: r[i]=(r[i]+a)&255
            elif ft==2: r[i]=(r[i]+u)&255
            elif ft==3: r[i]=(r[i]+(a+u)//2)&255
            elif ft==4:
                pp=a+u-c; pa,pb,pc=abs(pp-a),abs(pp-u),abs(pp-c)
                r[i]=(r[i]+(a if pa<=pb and pa<=pc else u if pb<=pc else c))&255
        rows.append(r); prev=r
    return w,h,b,rows
if __name__=='__main__':
    f,x0,y0,x1,y1=sys.argv[1],*map(int,sys.argv[2:6]); w,h,b,r=read(f)
    ch=sys.argv[6] if len(sys.argv)>6 else '0'
    for y in range(y0,y1): print(y,' '.join('%3d'%r[y][x*b+int(ch)] for x in range(x0,x1)))
