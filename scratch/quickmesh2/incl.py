import sys,subprocess,collections,re
L=[l.split() for l in open(sys.argv[1])]; ad={a for l in L for a in l if 'benchmark' in a.split('+')[0].split('/')[-1] and 'lib' not in a.split('+')[0].split('/')[-1]}
ad=sorted(ad); f=ad[0].split('+')[0]
p=subprocess.run(["llvm-symbolizer","--obj="+f,"--demangle","--functions=linkage"],input="\n".join("0x%x"%(int(a.split('+')[1],16)-1) for a in ad)+"\n",capture_output=True,text=True).stdout.split("\n\n")
n={}
for a,b in zip(ad,p):
    x=b.strip().split("\n"); n[a]=[re.sub(r"Verifier::|\(anonymous namespace\)::|cadcam::|std::|misc::|Dual::","",s)[:int(sys.argv[3]) if len(sys.argv)>3 else 90] for s in x[0::2]]
c=collections.Counter()
for l in L:
    seen=set()
    for a in l: seen.update(n.get(a,[a.split('/')[-1].split('+')[0]]))
    for s in seen: c[s]+=1
print(len(L))
for k,v in c.most_common(int(sys.argv[2]) if len(sys.argv)>2 else 60): print("%5.1f%% %s"%(100*v/len(L),k))
