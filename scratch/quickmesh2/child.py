import sys,re,subprocess,collections
# child.py SAMPLES FUNC: what stands right below the outermost FUNC, and self lines
L=[l.split() for l in open(sys.argv[1])]; ad=sorted({a for l in L for a in l if 'benchmark' in a.split('+')[0].split('/')[-1] and 'lib' not in a.split('+')[0].split('/')[-1]}); f=ad[0].split('+')[0]
p=subprocess.run(["llvm-symbolizer","--obj="+f,"--demangle","--functions=linkage"],input="\n".join("0x%x"%(int(a.split('+')[1],16)-1) for a in ad)+"\n",capture_output=True,text=True).stdout.split("\n\n")
n={}
for a,b in zip(ad,p):
    x=b.strip().split("\n"); n[a]=[(re.sub(r"Verifier::|\(anonymous namespace\)::|cadcam::|std::|misc::|Dual::","",s)[:70],w.split('/')[-1].rsplit(':',1)[0]) for s,w in zip(x[0::2],x[1::2])]
c=collections.Counter(); tot=0
for l in L:
    fr=[y for a in l for y in n.get(a,[(a.split('/')[-1].split('+')[0],'')])]  # innermost first
    i=[k for k,y in enumerate(fr) if sys.argv[2] in y[0]]
    if not i: continue
    tot+=1; k=i[0 if len(sys.argv)>3 else -1]; c[(fr[k][1],fr[k-1][0] if k>0 else 'self')]+=1
print(tot,len(L))
for k,v in c.most_common(40): print("%5.1f%% %s"%(100*v/len(L),k))
