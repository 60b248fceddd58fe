import sys
def load(n):
    V=[];F=[]
    for l in open(n):
        a=l.split()
        if a[0]=='v': V.append(tuple(map(float,a[1:])))
        else: F.append(tuple(int(x)-1 for x in a[1:4]))
    return V,F
z0=float(sys.argv[2]); V,F=load(sys.argv[1]); x0,x1,y0,y1,s=map(float,sys.argv[3:8])
E=[]
for f in F:
    p=[V[i] for i in f]; q=[]
    for i in range(3):
        a,b=p[i],p[(i+1)%3]
        if (a[2]>z0)!=(b[2]>z0):
            t=(z0-a[2])/(b[2]-a[2]); q.append((a[0]+t*(b[0]-a[0]),a[1]+t*(b[1]-a[1])))
    if len(q)==2: E.append(q)
y=y1
while y>=y0:
    xs=sorted(a[0]+(y-a[1])/(b[1]-a[1])*(b[0]-a[0]) for a,b in E if (a[1]>y)!=(b[1]>y))
    r='';x=x0
    while x<=x1:
        r+='#' if sum(1 for c in xs if c<x)%2 else '.'; x+=s
    print('%6.2f '%y,r); y-=2*s
