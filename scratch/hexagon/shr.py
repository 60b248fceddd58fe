# shr.py MOVES PX PY REACH FIRST HEAD VIEW : smallest program of the hook
import sys,math,re,os,subprocess,tempfile
f,px,py,reach,first,head,view=sys.argv[1:8]; px,py,reach=map(float,(px,py,reach)); first=int(first)
mv=[]
for l in open(f):
    m=re.match(r'(\d+): (\S+) (\S+) (\S+), (\S+) (\S+) (\S+),',l)
    if not m or int(m[1])<first: continue
    v=[float(x) for x in m.groups()[1:]]
    ax,ay,_,bx,by,_=v; dx,dy=bx-ax,by-ay; q=dx*dx+dy*dy; t=max(0,min(1,((px-ax)*dx+(py-ay)*dy)/q)) if q else 0
    if math.hypot(ax+t*dx-px,ay+t*dy-py)<reach: mv.append("{%s, %s, %s}, {%s, %s, %s}"%m.groups()[1:])
d=tempfile.mkdtemp()
def shows(ms):
    open(d+'/m','w').write(head+'\n'+'\n'.join(ms)+'\n')
    subprocess.run(['./progR2','moves@'+view,d],env=dict(os.environ,MOVES=d+'/m',LD_PRELOAD='/tmp/lead/hexold/libqdVerifier.so.1'),stdout=subprocess.DEVNULL)
    n=int(subprocess.run(['./dark',d+'/moves@'+view+'.png','540','380','740','560'],capture_output=True,text=True).stdout)
    return n
n0=shows(mv); print(len(mv),'moves',n0,flush=True)
if n0>12:
    size=max(1,len(mv)//4)
    while size:
        i=0
        while i<len(mv):
            t=mv[:i]+mv[i+size:]
            if t and 12<shows(t)<n0*1.5: mv=t
            else: i+=size
        size//=2
    print(head); print('\n'.join(mv))
