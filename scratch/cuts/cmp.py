import sys,itertools,collections
big=collections.Counter(); ex=[]
for a,b in zip(open(sys.argv[1]),open(sys.argv[2])):
    if a==b: continue
    x=a.split(); y=b.split()
    if len(x)!=len(y): k='count'
    else:
        dh=max([abs(float(p)-float(q)) for i,(p,q) in enumerate(zip(x[3:],y[3:])) if i%4==0] or [0])
        dn=max([abs(float(p)-float(q)) for i,(p,q) in enumerate(zip(x[3:],y[3:])) if i%4] or [0])
        k='height>%g'%(1e-4 if dh>1e-4 else 0) if dh>2e-5 else 'normal>.01' if dn>.01 else 'rounding'
    big[(k,int(x[0])%3,int(x[0])%4)]+=1
    if k!='rounding' and len(ex)<12: ex.append((a,b))
print(big)
for a,b in ex: print(a,b)
