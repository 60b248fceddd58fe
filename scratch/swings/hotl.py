import sys,collections,subprocess
by=collections.Counter()
for l in open(sys.argv[1]):
    f,a,s=l.split(None,2)
    if f.endswith("_benchmark"): by[int(a,16)]+=1; F=f
c=collections.Counter()
p=subprocess.run(["llvm-symbolizer","--obj="+F,"--no-inlines","--demangle"],input="\n".join(hex(a) for a in by)+"\n",capture_output=True,text=True).stdout.split("\n\n")
q=subprocess.run(["llvm-symbolizer","--obj="+F,"--demangle"],input="\n".join(hex(a) for a in by)+"\n",capture_output=True,text=True).stdout.split("\n\n")
for a,b,d in zip(by,p,q):
    if sys.argv[2] in b.strip().split("\n")[0]: c[d.strip().split("\n")[1].split("/")[-1]]+=by[a]
import re
for k,v in c.most_common(int(sys.argv[3])):
    f,l=k.split(":")[:2]
    t=subprocess.run(f"find /work/swings/qdVerifierCore /work/swings/qdverifiermath -name {f} | head -1 | xargs sed -n {l}p",shell=True,capture_output=True,text=True).stdout.strip() if l!='0' else ''
    print(v,k,t[:110])
