# area.py MESH…: area, volume and pieces
import sys
for n in sys.argv[1:]:
    V=[];F=[]
    for l in open(n):
        a=l.split()
        if a[0]=='v': V.append([float(x) for x in a[1:]])
        else: F.append([int(x)-1 for x in a[1:]])
    A=vol=0; p=list(range(len(V)))
    def f(i):
        while p[i]!=i: p[i]=p[p[i]]; i=p[i]
        return i
    for a,b,c in F:
        p[f(a)]=f(b); p[f(b)]=f(c)
        a,b,c=V[a],V[b],V[c]
        u=[b[i]-a[i] for i in range(3)]; v=[c[i]-a[i] for i in range(3)]
        x=[u[1]*v[2]-u[2]*v[1],u[2]*v[0]-u[0]*v[2],u[0]*v[1]-u[1]*v[0]]
        A+=sum(t*t for t in x)**.5/2; vol+=sum(a[i]*x[i] for i in range(3))/6
    print(n,len(F),'area',round(A,4),'volume',round(vol,4),'pieces',len({f(i) for F_ in F for i in F_}), 'box',[round(min(q[i] for q in V),2) for i in range(3)],[round(max(q[i] for q in V),2) for i in range(3)])
