"""lines.py SAMPLES FUNCTION [N]: by source line, of those samples in a function (as not inlined)"""
import sys,collections,subprocess
by=collections.Counter()
for l in open(sys.argv[1]):
    f,a,s=l.split(None,2)
    if f.endswith("_benchmark"): by[a]+=1; F=f
p=subprocess.run(["llvm-symbolizer","--obj="+F,"--demangle"],input="\n".join("0x"+a for a in by)+"\n",capture_output=True,text=True).stdout.split("\n\n")
c=collections.Counter(); tot=sum(by.values())
for a,b in zip(by,p):
    x=b.strip().split("\n")
    if any(sys.argv[2] in y for y in x[0::2]):
        c[" < ".join(x[i].split("(")[0][-40:]+" "+x[i+1].split("/")[-1] for i in range(0,min(len(x),6),2))]+=by[a]
print(sum(c.values()),"of",tot)
for k,v in c.most_common(int(sys.argv[3]) if len(sys.argv)>3 else 40): print(v,k)
