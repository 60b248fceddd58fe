import subprocess,sys,os
# runs JOB X,Y R: lines near a pixel as runs COUNT:LENGTH
env=dict(os.environ,DUMP=sys.argv[2]+","+sys.argv[3],LP_NUM_THREADS="1")
o=subprocess.run([os.environ.get("P","/tmp/sight2/re"),"/tmp/sight2/p2","a","/tmp/sight2/s/"+sys.argv[1]],env=env,capture_output=True,text=True).stdout
runs=[];head=None
def flush():
    if head and any(c!='0' for c,_,_ in runs): print(head); print("    "+" ".join(f"{c}{'' if k=='-' else k[0]}:{l:.1f}" for c,l,k in runs))
for l in o.splitlines():
    if l.startswith('line'): flush(); head=l; runs=[]; first=True; continue
    w=l.split()
    if 'length' not in w: continue
    L=float(w[w.index('length')+1]); C=w[w.index('count')+1]; K=w[w.index('count')+2]; W=w[w.index('weight')+1]; h=w[w.index('hollow')+1]; c=w[w.index('colors')+1]
    if first: head+=f" weight {W} hollow {h} colors {c}"; first=False
    if runs and runs[-1][0]==C and runs[-1][2]==K: runs[-1]=(C,runs[-1][1]+L,K)
    else: runs.append((C,L,K))
flush()
