#!/usr/bin/env python3
# shrink2.py JOB VIEW X0 Y0 X1 Y1 FINER PX PY REACH: takes moves of a job away (those that the frame counts) as long as the black pixels of that part of the view stay what they are in the whole job (70 percent); begins with the moves that pass within REACH of (PX, PY).
# PROG: the program; first run it with SHOW=1 into MOVES (default /tmp/judgeUb/JOB.moves). Prints the moves that are left.
import os,subprocess,sys,tempfile,re,math
job,view,x0,y0,x1,y1,finer,px,py,reach=sys.argv[1:11]
prog=os.environ.get('PROG','/tmp/judgeUb/prog'); d=tempfile.mkdtemp(); px,py,reach=float(px),float(py),float(reach)
moves={}
for l in open(os.environ.get('MOVES','/tmp/judgeUb/'+job+'.moves')):
    m=re.match(r'(\d+): (\S+) (\S+) (\S+), (\S+) (\S+) (\S+),',l)
    if m: moves[int(m[1])]=[float(v) for v in m.groups()[1:]]
def far(m):
    ax,ay,_,bx,by,_=m; dx,dy=bx-ax,by-ay; q=dx*dx+dy*dy; t=max(0,min(1,((px-ax)*dx+(py-ay)*dy)/q)) if q else 0
    return math.hypot(px-ax-t*dx,py-ay-t*dy)
whole=os.environ.get('WHOLE') or '/tmp/judgeUb/n/'+job+'@'+view+'.png' # that view of the whole job
def shows(keep):
    open(d+'/k','w').write('\n'.join(map(str,keep))+'\n')
    subprocess.run([prog,job+'@'+view,d],env=dict(os.environ,KEEP=d+'/k',FINER=finer),stdout=subprocess.DEVNULL)
    return int(subprocess.run(['/tmp/judgeUb/same',whole,d+'/'+job+'@'+view+'.png',x0,y0,x1,y1],capture_output=True,text=True).stdout)>70
keep=[i for i in moves if far(moves[i])<reach]; print(len(keep),'moves near',flush=True)
if not shows(keep): sys.exit('does not show with these')
parts=2
while len(keep)>1:
    size=max(1,len(keep)//parts)
    for i in range(0,len(keep),size):
        rest=keep[:i]+keep[i+size:]
        if rest and shows(rest): keep=rest; parts=max(2,parts-1); print(len(keep),flush=True); break
    else:
        if size==1: break
        parts=min(len(keep),2*parts)
for i in keep: print(i,moves[i])
