import subprocess,sys,re
tot={}
for d in sys.argv[1:]:
    o=subprocess.run(f"perf script -i p/{d}.perf -F ip,sym 2>/dev/null",shell=True,capture_output=True,text=True).stdout
    own={};n=0
    for st in o.split("\n\n"):
        fs=[re.sub(r'^\s*[0-9a-f]+ ','',l) for l in st.strip().split("\n")]
        if not any('StockSurface::StockSurface' in f or 'ReduceSurface' in f or 'Reduce' in f for f in fs) and not any('Dual::' in f for f in fs): continue
        n+=1; k=re.sub(r'\(.*','',fs[0].replace('(anonymous namespace)::','')); own[k]=own.get(k,0)+1
    tot[d]=(n,own); print(d,n)
a=sys.argv[1:]
ks=sorted({k for d in a for k in tot[d][1]},key=lambda k:-max(tot[d][1].get(k,0)/tot[d][0] for d in a))
for k in ks[:60]: print(*["%6.2f%%"%(100*tot[d][1].get(k,0)/tot[d][0]) for d in a],k[:110])
