import sys,math
def load(n):
    V=[];F=[]
    for l in open(n):
        a=l.split()
        if a[0]=='v': V.append(tuple(map(float,a[1:])))
        else: F.append(tuple(int(x)-1 for x in a[1:]))
    return V,F
V,F=load(sys.argv[1]); p=tuple(map(float,sys.argv[2].split(','))); r=float(sys.argv[3])
for f in F:
    q=[V[i] for i in f]
    # box dist
    if all(min(x[k] for x in q)-r<=p[k]<=max(x[k] for x in q)+r for k in range(3)):
        print(f,[tuple(round(c,4) for c in x) for x in q])
