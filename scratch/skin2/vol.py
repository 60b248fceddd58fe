# vol.py MESH…: volume and area of each
import sys
for n in sys.argv[1:]:
    V=[];v=a=0
    lo=[9e9]*3;hi=[-9e9]*3
    for l in open(n):
        p=l.split()
        if p[0]=='v':
            V.append([float(x) for x in p[1:]])
            for i in range(3): lo[i]=min(lo[i],V[-1][i]);hi[i]=max(hi[i],V[-1][i])
        else:
            A,B,C=[V[int(x)-1] for x in p[1:]]
            c=[B[1]*C[2]-B[2]*C[1],B[2]*C[0]-B[0]*C[2],B[0]*C[1]-B[1]*C[0]]
            v+=sum(A[i]*c[i] for i in range(3))/6
            p=[B[i]-A[i] for i in range(3)];q=[C[i]-A[i] for i in range(3)]
            a+=sum((p[(i+1)%3]*q[(i+2)%3]-p[(i+2)%3]*q[(i+1)%3])**2 for i in range(3))**.5/2
    print('%-28s volume %10.4f area %10.4f'%(n.split('/')[-1],v,a),[round(x,2) for x in lo],[round(x,2) for x in hi])
