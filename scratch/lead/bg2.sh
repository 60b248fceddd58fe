#!/bin/bash
# LIB OUT: boards B76..B140
echo -12 > /proc/$$/autogroup; cd /tmp/lead; export PROCS=${PROCS:-5}; l=$1; o=$2; mkdir -p $o
./many.sh $l $o /tmp/judgeVb/prog $(seq -f B%g 126 140) h310 h311 h312 h313; ./many.sh $l $o /tmp/lead/ms/jTb $(seq -f B%g 76 100);  ./many.sh $l $o /tmp/lead/ms/jUb $(seq -f B%g 101 125)
SKIP=0 /tmp/cmp/spots2 /tmp/base/b $o $o.png 60 > $o.txt; tail -1 $o.txt
