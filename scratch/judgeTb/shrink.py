#!/usr/bin/env python3
# shrink.py MOVES VIEW X0 Y0 X1 Y1 BAD GOOD...: takes moves away as long as that part of the view (x,y,z,extent,tilt,turn) has more than 60 black pixels with nails BAD, and none with nails GOOD.
# MOVES: a first line "nails X Y Z diameter" (block and ball mill), then one move a line: {x, y, z}, {x, y, z}. PROG: the program (default /tmp/judgeTb/prog); DARK: counts black pixels (dark.cpp). Writes MOVES.small.
import os,subprocess,sys,tempfile
file,view,x0,y0,x1,y1,bad,*good=sys.argv[1:]; prog=os.environ.get('PROG','/tmp/judgeTb/prog'); dark=os.environ.get('DARK','/tmp/judgeTb/dark'); d=tempfile.mkdtemp()
head,*moves=[l for l in open(file).read().split('\n') if l]
def black(nails):
    subprocess.run([prog,'moves@'+view,d],env=dict(os.environ,MOVES=d+'/m',NAILS=nails),stdout=subprocess.DEVNULL)
    return int(subprocess.run([dark,d+'/moves@'+view+'.png',x0,y0,x1,y1],capture_output=True,text=True).stdout)
def shows(m):
    open(d+'/m','w').write('\n'.join([head]+m)+'\n')
    return black(bad)>60 and all(black(g)==0 for g in good)
if not shows(moves): sys.exit('the flaw does not show, or shows with the other nails, too')
parts=2
while len(moves)>1:
    size=max(1,len(moves)//parts)
    for i in range(0,len(moves),size):
        rest=moves[:i]+moves[i+size:]
        if rest and shows(rest): moves=rest; parts=max(2,parts-1); open(file+'.small','w').write('\n'.join([head]+moves)+'\n'); print(len(moves),flush=True); break
    else:
        if size==1: break
        parts=min(len(moves),2*parts)
print('\n'.join(moves))
