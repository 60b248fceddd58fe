import subprocess,sys,os,glob,pickle
out={}
jobs=sorted({os.path.basename(f)[:-7] for f in glob.glob('d/*-a.dump')})
for j in jobs:
    if not (os.path.exists('pold/%s.done'%j)): continue
    t=subprocess.run(['./t.chain','tt','d/%s-a.dump'%j],capture_output=True,text=True).stdout
    seen=set(); rows=[]
    for l in t.splitlines():
        if not l.startswith('C '): continue
        f=l.split(); raw=float(f[1]); dr=f[2]=='DRAWN'
        st=[tuple(map(float,x.split(':'))) for x in f[4:]]
        L=sum(a for a,b in st); W=sum(a*b for a,b in st)
        key=(round(L,1),round(W,1),max(b for a,b in st))
        if key in seen: continue
        seen.add(key); rows.append((raw,dr,f[3],st))
    out[j]=rows
pickle.dump(out,open('feat.pkl','wb'))
print({j:(len([r for r in v if r[1]]),len([r for r in v if not r[1]])) for j,v in out.items()})
