import re,sys,collections
P=[float(x) for x in sys.argv[1].split(',')]
for f in sorted(sys.argv[2:]):
    seen={}
    for l in open(f,errors='ignore'):
        m=re.match(r'LINE (\S+) (\S+) (\S+) n (\d+) raw (\S+) mean (\S+) most (\S+) ends (\S+) (\S+) hollow (\d) (\d) all (\d+)',l)
        if not m: continue
        x,y,z,n,raw,mean,most,a,b,h1,h2,al=m.groups(); n=int(n);raw=float(raw);mean=float(mean);most=float(most);a=float(a);b=float(b);al=int(al)
        old=raw-(h1=='0' and a<.7*most)-(h2=='0' and b<.7*most)
        seen[(x,y,z,n)]=(old,raw,min(1,mean/most),al*2>n)
    if not seen: continue
    out=f.split('/')[-1].ljust(12)+' lines %4d drawn %4d '%(len(seen),sum(v[0]>=1 for v in seen.values()))
    for k in P:
        plus=sum(v[0]<1 and (v[1]-(0 if v[3] else min(2,k*(1-v[2]))))>=1 for v in seen.values()); minus=sum(v[0]>=1 and (v[1]-(0 if v[3] else min(2,k*(1-v[2]))))<1 for v in seen.values())
        out+=' k%g +%d -%d'%(k,plus,minus)
    print(out)
