# pieces.py MESH: the separate pieces of a mesh: volume, box
import sys
V=[];F=[]
for l in open(sys.argv[1]):
    p=l.split()
    if p[0]=='v': V.append([float(x) for x in p[1:]])
    else: F.append([int(x)-1 for x in p[1:]])
P=list(range(len(V)))
def f(i):
    while P[i]!=i: P[i]=P[P[i]]; i=P[i]
    return i
for a,b,c in F: P[f(a)]=f(b);P[f(b)]=f(c)
G={}
for t in F: G.setdefault(f(t[0]),[]).append(t)
for g in G.values():
    v=0
    for t in g:
        A,B,C=[V[x] for x in t]
        v+=(A[0]*(B[1]*C[2]-B[2]*C[1])+A[1]*(B[2]*C[0]-B[0]*C[2])+A[2]*(B[0]*C[1]-B[1]*C[0]))/6
    Q=[V[x] for t in g for x in t]
    print('%5d triangles, volume %9.4f'%(len(g),v),[round(min(q[i] for q in Q),2) for i in range(3)],[round(max(q[i] for q in Q),2) for i in range(3)])
