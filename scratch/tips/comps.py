import sys
exec(open('/tmp/tips/near.py').read().split("V,F=load")[0])
for n in sys.argv[1:]:
    V,F=load(n); P=list(range(len(V)))
    def f(x):
        while P[x]!=x: P[x]=P[P[x]]; x=P[x]
        return x
    for a,b,c in F: P[f(a)]=f(b); P[f(b)]=f(c)
    S={}
    for a,b,c in F:
        s=S.setdefault(f(a),[0,0,[9e9]*3,[-9e9]*3])
        p,q,r=V[a],V[b],V[c]
        s[0]+=1; s[1]+=(p[0]*(q[1]*r[2]-q[2]*r[1])+p[1]*(q[2]*r[0]-q[0]*r[2])+p[2]*(q[0]*r[1]-q[1]*r[0]))/6
        for v in (p,q,r):
            for k in range(3): s[2][k]=min(s[2][k],v[k]); s[3][k]=max(s[3][k],v[k])
    print(n)
    for s in sorted(S.values(),key=lambda s:-abs(s[1])): print('  ',s[0],round(s[1],4),[round(x,2) for x in s[2]],[round(x,2) for x in s[3]])
