# line.py AXIS A B MESH…: where each mesh is along a line in AXIS (0-2) at A and B on the next two axes
import sys
ax=int(sys.argv[1]);A,B=map(float,sys.argv[2:4]);u,v=(ax+1)%3,(ax+2)%3
for n in sys.argv[4:]:
    V=[];H=[]
    for l in open(n):
        p=l.split()
        if p[0]=='v': V.append([float(x) for x in p[1:]])
        else:
            a,b,c=[V[int(x)-1] for x in p[1:]]
            d=(b[u]-a[u])*(c[v]-a[v])-(b[v]-a[v])*(c[u]-a[u])
            if d==0: continue
            s=((A-a[u])*(c[v]-a[v])-(B-a[v])*(c[u]-a[u]))/d; t=((b[u]-a[u])*(B-a[v])-(b[v]-a[v])*(A-a[u]))/d
            if s>=0 and t>=0 and s+t<=1: H.append((round(a[ax]+s*(b[ax]-a[ax])+t*(c[ax]-a[ax]),3),'(' if d<0 else ')'))
    H.sort()
    if H: print('%-18s'%n.split('/')[-1],' '.join(g+str(z) for z,g in H))
