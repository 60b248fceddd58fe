import sys
exec(open('/tmp/tips/near.py').read().split("V,F=load")[0])
def vol(n):
    V,F=load(n); s=0
    for f in F:
        a,b,c=(V[i] for i in f)
        s+=(a[0]*(b[1]*c[2]-b[2]*c[1])+a[1]*(b[2]*c[0]-b[0]*c[2])+a[2]*(b[0]*c[1]-b[1]*c[0]))/6
    return s
for n in sys.argv[1:]: print(n,vol(n))
