# stack.py OUT IN...: pictures of crop.py below each other, half as large
import zlib,struct,sys
def rd(f):
    d=open(f,'rb').read(); i=8; idat=b''
    while i<len(d):
        n,t=struct.unpack('>I4s',d[i:i+8]); c=d[i+8:i+8+n]
        if t==b'IHDR': w,h=struct.unpack('>II',c[:8])
        if t==b'IDAT': idat+=c
        i+=12+n
    return w,h,zlib.decompress(idat)
ch=lambda t,d: struct.pack('>I',len(d))+t+d+struct.pack('>I',zlib.crc32(t+d))
rows=b'';H=0
for n in sys.argv[2:]:
    w,h,r=rd(n); st=1+3*w
    for y in range(0,h,2):
        row=r[y*st+1:(y+1)*st]; rows+=b'\0'+b''.join(row[x*3:x*3+3] for x in range(0,w,2)); H+=1
W=len(range(0,w,2))
open(sys.argv[1],'wb').write(b'\x89PNG\r\n\x1a\n'+ch(b'IHDR',struct.pack('>IIBBBBB',W,H,8,2,0,0,0))+ch(b'IDAT',zlib.compress(rows))+ch(b'IEND',b''))
