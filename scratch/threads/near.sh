#!/bin/bash
# near.sh LIB OUT JOB R Z SIZE ANGLE...: near views of the bevel at those angles, seen from there, one sheet OUT.png
lib=$1; out=$2; job=$3; r=$4; z=$5; s=$6; shift 6; p=/tmp/lead/ms/jUb; case $job in B7*|B8*|B9*|h25*|B100) p=/tmp/lead/ms/jTb;; B12[6-9]*|B13*|h31*) p=/tmp/judgeVb/prog;; esac
l=$(python3 -c "
import math,sys
for a in sys.argv[1:]:
    a=float(a); print('$job@%.2f,%.2f,$z,$s,-50,%g'%($r*math.cos(math.radians(a)),$r*math.sin(math.radians(a)),(-90-a)%360))" "$@")
rm -rf /tmp/th/$out; PROCS=2 /tmp/lead/many.sh $lib /tmp/th/$out $p $l
/work/desk/gallery/sheet /tmp/th/$out.png 2 /tmp/th/$out/*.png
