# compare.py WHOLE PART…: triangles that only the whole mesh has, and only the parts; volumes
import sys
def load(n):
    V=[];F=[]
    for l in open(n):
        a=l.split()
        if a[0]=='v': V.append(tuple(round(float(x),5) for x in a[1:]))
        else: F.append([int(x)-1 for x in a[1:]])
    T=[]
    for f in F:
        t=[V[i] for i in f]; k=t.index(min(t)); T.append(tuple(t[k:]+t[:k]))
    return T
def vol(T): return sum(a[0]*(b[1]*c[2]-b[2]*c[1])-a[1]*(b[0]*c[2]-b[2]*c[0])+a[2]*(b[0]*c[1]-b[1]*c[0]) for a,b,c in T)/6
W=load(sys.argv[1]); print('whole',len(W),vol(W)); P=[]
for n in sys.argv[2:]:
    t=load(n); print(n,len(t),vol(t)); P+=t
w,p=set(W),set(P)
print('only whole',len(w-p)); [print(t) for t in list(w-p)[:40]]
print('only parts',len(p-w)); [print(t) for t in list(p-w)[:40]]
