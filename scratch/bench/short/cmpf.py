import subprocess,re,sys
t={}
for d in sys.argv[1:3]:
    o=subprocess.run(f"perf script -i {d} -F ip,sym 2>/dev/null",shell=True,capture_output=True,text=True).stdout
    c={}
    for l in o.split("\n"):
        m=re.match(r'\s*([0-9a-f]+)\s+(.*)',l)
        if m: k=re.sub(r'\(.*','',m[2].replace('(anonymous namespace)::','').replace('Verifier::','')); c[k]=c.get(k,0)+1
    n=sum(c.values()); t[d]=(n,c); print(d,n)
a,b=t.values()
for k in sorted(set(a[1])|set(b[1]),key=lambda k:-max(x[1].get(k,0)/x[0] for x in (a,b)))[:int(sys.argv[3])]: print(*["%6.2f"%(100*x[1].get(k,0)/x[0]) for x in (a,b)],k[:100])
