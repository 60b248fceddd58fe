#!/bin/bash
# cmp.sh WHICH [PROGRAM:FILTER...]: M instructions of old, bs0 and WHICH
cd /tmp/b; . ./env.sh; w=$1; shift; rm -f counts.$w
D="fiveAxes:ball finishingPath:ThreeBoardsLeaning tiltedTools:BoardAlongX followedCuts:CutFollowed/(2/1|3/4) turning:TurnBar nails:CutNails pocket:boards(Flat|BullNose)(InLines)?"
if [ $# = 0 ]; then python3 count.py $w 4 $D; else python3 count.py $w 4 "$@"; fi
python3 - $w <<'P'
import sys
def r(f): return {(l.split()[0],l.split()[1]):float(l.split()[2]) for l in open(f)}
a=r('counts.oldb');b=r('counts.bs0');c=r('counts.'+sys.argv[1])
for k in c: print('%-14s%-32s'%k,'%9.1f %9.1f %9.1f  %.3f %.3f'%(a.get(k,0),b.get(k,0),c[k],b.get(k,0)/a.get(k,1),c[k]/a.get(k,1)))
P
