"""packed.py SAMPLES: samples right after packed single operations, where garbage in unused lanes may stall"""
import sys,collections,subprocess,re
by=collections.Counter()
for l in open(sys.argv[1]):
    f,a,s=l.split(None,2)
    if f.endswith("_benchmark"): by[int(a,16)]+=1; F=f
tot=sum(by.values()); c=collections.Counter()
for a,n in by.most_common(60):
    if n<max(5,tot/300): break
    d=subprocess.run(["objdump","-dC","--no-show-raw-insn",f"--start-address={a-40}",f"--stop-address={a+1}",F],capture_output=True,text=True).stdout.splitlines()
    d=[x for x in d if re.match(r"\s*[0-9a-f]+:",x)]
    if len(d)>1 and re.search(r"(div|mul|add|sub|sqrt)ps",d[-2]): 
        w=subprocess.run(["llvm-symbolizer","--obj="+F,"--demangle",hex(a)],capture_output=True,text=True).stdout.split("\n")
        print(n,"of",tot,d[-2].split("\t")[-1],w[0][:60],w[1].split("/")[-1])
