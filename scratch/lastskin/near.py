# near.py MESH X Y Z R: triangles near a place, and how far the mesh is
import sys
V=[];F=[]
for l in open(sys.argv[1]):
    a=l.split()
    if a[0]=='v': V.append([float(x) for x in a[1:]])
    else: F.append([int(x)-1 for x in a[1:]])
P=[float(x) for x in sys.argv[2:5]]; R=float(sys.argv[5])
sub=lambda a,b:[a[i]-b[i] for i in range(3)]
dot=lambda a,b:sum(a[i]*b[i] for i in range(3))
def near(p,a,b,c):
    ab=sub(b,a);ac=sub(c,a);ap=sub(p,a);d1=dot(ab,ap);d2=dot(ac,ap)
    if d1<=0 and d2<=0:return a
    bp=sub(p,b);d3=dot(ab,bp);d4=dot(ac,bp)
    if d3>=0 and d4<=d3:return b
    vc=d1*d4-d3*d2
    if vc<=0 and d1>=0 and d3<=0:v=d1/(d1-d3);return [a[i]+v*ab[i] for i in range(3)]
    cp=sub(p,c);d5=dot(ab,cp);d6=dot(ac,cp)
    if d6>=0 and d5<=d6:return c
    vb=d5*d2-d1*d6
    if vb<=0 and d2>=0 and d6<=0:w=d2/(d2-d6);return [a[i]+w*ac[i] for i in range(3)]
    va=d3*d6-d5*d4
    if va<=0 and d4-d3>=0 and d5-d6>=0:w=(d4-d3)/((d4-d3)+(d5-d6));return [b[i]+w*(c[i]-b[i]) for i in range(3)]
    s=va+vb+vc
    if s==0:return a
    return [a[i]+ab[i]*vb/s+ac[i]*vc/s for i in range(3)]
D=sorted((dot(*(2*[sub(near(P,*[V[i] for i in f]),P)]))**.5,f) for f in F)
print('distance',D[0][0])
for d,f in D:
    if d>R: break
    print(round(d,4),f,[tuple(round(x,3) for x in V[i]) for i in f])
