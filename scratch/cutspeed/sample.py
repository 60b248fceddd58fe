# sample.py BINARY SAMPLES [N] [FUNCTION]: shares by function, or by line inside one (addr2line, with inlining)
import sys,subprocess,collections,re
b,s=sys.argv[1:3]; n=int(sys.argv[3]) if len(sys.argv)>3 else 30; f=sys.argv[4] if len(sys.argv)>4 else None
pcs=[l.strip() for l in open(s)]; u=sorted(set(p for p in pcs if p.startswith("0x")))
o=subprocess.run(["llvm-symbolizer","--obj="+b,"-C","--inlines"] if False else ["addr2line","-e",b,"-afiC"],input="\n".join(u),capture_output=True,text=True).stdout
m={};cur=None
for l in o.split("\n"):
    if re.match(r"0x[0-9a-f]+$",l): cur=hex(int(l,16)); m[cur]=[]
    elif cur and l: m[cur].append(l)
c=collections.Counter(); d=collections.Counter()
sh=lambda x:re.sub(r"Verifier::|\(anonymous namespace\)::|cadcam::","",x)
for p in pcs:
    if not p.startswith("0x"): c[p]+=1; continue
    x=m.get(hex(int(p,16)),[]); fn=sh(x[-2]) if len(x)>1 else "?"
    c[re.sub(r"\(.*","",fn)[:100]]+=1
    if f and re.search(f,fn): d[" < ".join(x[i].split("/")[-1].split(" (")[0] for i in range(1,min(len(x),8),2))]+=1
print(len(pcs))
for k,v in (d if f else c).most_common(n): print("%6.2f%% %s"%(100*v/len(pcs),k))
