# ab.py CORE ROUNDS PROGRAM...: shortest time of each picture, interleaved
import subprocess,sys,os
core,rounds=sys.argv[1],int(sys.argv[2]); best={}
for r in range(rounds):
    for p in sys.argv[3:]:
        o=subprocess.run(["taskset","-c",core,"/tmp/ce/"+p,"3"],capture_output=True,text=True,env=os.environ|{"ALL":"1","XDG_CONFIG_HOME":"/work/desk/quickmesh2/one-thread"}).stdout.split()
        t=[float(x) for x in o[:60]]
        best[p]=[min(a,b) for a,b in zip(best.get(p,t),t)]
print({p:round(sum(t)/60,3) for p,t in best.items()})
