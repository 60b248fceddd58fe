"""hot.py SAMPLES FUNCTION-as-linked [N]: hottest addresses with their disassembly"""
import sys,collections,subprocess,re
by=collections.Counter()
for l in open(sys.argv[1]):
    f,a,s=l.split(None,2)
    if f.endswith("_benchmark"): by[int(a,16)]+=1; F=f
n=int(sys.argv[3]) if len(sys.argv)>3 else 3
nm=[l.split(None,3) for l in subprocess.run(["nm","-SC",F],capture_output=True,text=True).stdout.splitlines()]
fs=[(int(x[0],16),int(x[1],16),x[3]) for x in nm if len(x)==4 and sys.argv[2] in x[3] and x[2] in "tTwW"]
for b,s,name in fs:
    hits={a:c for a,c in by.items() if b<=a<b+s}
    if sum(hits.values())<10: continue
    print(name[:100],sum(hits.values()))
    d=subprocess.run(["objdump","-dC","--no-show-raw-insn",f"--start-address={b}",f"--stop-address={b+s}",F],capture_output=True,text=True).stdout.splitlines()
    d=[l for l in d if re.match(r"\s*[0-9a-f]+:",l)]
    top={a for a,c in collections.Counter(hits).most_common(n)}
    show=set()
    for i,l in enumerate(d):
        if int(l.split(":")[0],16) in top: show|=set(range(i-12,i+4))
    p=-1
    for i in sorted(show):
        if i<0 or i>=len(d): continue
        if i!=p+1: print("   ...")
        p=i; a=int(d[i].split(":")[0],16); print("%5s %s"%(hits.get(a,""),d[i][:140]))
