"""prof.py SAMPLES [N]: where the processor was, by function (inlined ones shown as lines' own function)"""
import sys,collections,subprocess
c=collections.Counter(); by=collections.defaultdict(collections.Counter)
for l in open(sys.argv[1]):
    f,a,s=l.split(None,2); by[f][a]+=1
tot=sum(sum(x.values()) for x in by.values())
for f,x in by.items():
    if "benchmark" in f and "lib" not in f.split("/")[-1]:
        p=subprocess.run(["llvm-symbolizer","--obj="+f,"--no-inlines","--demangle","--functions=linkage"],input="\n".join("0x"+a for a in x)+"\n",capture_output=True,text=True).stdout.split("\n\n")
        for a,b in zip(x,p): c[b.strip().split("\n")[0]]+=x[a]
    else:
        for l in open(sys.argv[1]):
            g,a,s=l.split(None,2)
            if g==f: c[f.split("/")[-1]+":"+s.strip()]+=1
n=int(sys.argv[2]) if len(sys.argv)>2 else 45
print("samples",tot)
for k,v in c.most_common(n): print("%6d %5.1f%% %s"%(v,100*v/tot,subprocess.run(["c++filt","-p",k],capture_output=True,text=True).stdout.strip()[:150]))
