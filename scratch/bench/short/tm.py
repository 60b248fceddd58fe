import subprocess,os,json,sys,collections
prog,flt,rounds=sys.argv[1],sys.argv[2],int(sys.argv[3]); dirs=sys.argv[4:] or ["old","new"]
env=os.environ|{"LD_PRELOAD":"/tmp/b/count.so","XDG_CONFIG_HOME":"/tmp/b/conf","TMPDIR":"/tmp/b/p"}
best=collections.defaultdict(dict)
for r in range(rounds):
    for d in dirs:
        o=subprocess.run([f"/tmp/b/{d}/{prog}_benchmark","--benchmark_format=json","--benchmark_min_time=0.05","--benchmark_filter="+flt],env=env,capture_output=True,text=True).stdout
        for b in json.loads(o[o.find("{"):])["benchmarks"]:
            if "cpu_time" in b:
                n=b["name"]; best[n][d]=min(b["cpu_time"],best[n].get(d,1e99))
for n,v in best.items(): print(f"{prog:14}{n:60}"," ".join("%10.4g"%v.get(d,float('nan')) for d in dirs), "%.2f"%(v.get(dirs[-1],0)/v.get(dirs[0],1)))
