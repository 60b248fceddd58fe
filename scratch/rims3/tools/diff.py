# diff.py A B: centre of differing pixels by cluster, for all files in B
import sys,os
sys.path.insert(0,'/tmp/rims3'); import px
a,b=sys.argv[1:3]
for f in sorted(os.listdir(b)):
    if not f.endswith('.png') or not os.path.exists(a+'/'+f): continue
    if open(a+'/'+f,'rb').read()==open(b+'/'+f,'rb').read(): continue
    w,h,n,A=px.read(a+'/'+f); w,h,n,B=px.read(b+'/'+f); C={}
    for y in range(h):
        if A[y]==B[y]: continue
        for x in range(w):
            d=sum(abs(A[y][x*n+k]-B[y][x*n+k]) for k in range(3))
            if d>24:
                c=C.setdefault((x//25,y//25),[0,0,0,0]); c[0]+=d; c[1]+=x*d; c[2]+=y*d; c[3]=max(c[3],d)
    for k,c in sorted(C.items(),key=lambda i:-i[1][0]): print(c[0],f,'%d,%d'%(c[1]//c[0],c[2]//c[0]),c[3])
