#!/bin/bash
# LIB OUT: a few hard ones: threads and edges
echo -12 > /proc/$$/autogroup; cd /tmp/lead; export PROCS=${PROCS:-4}; l=$1; o=$2; mkdir -p $o
./many.sh $l $o /tmp/judgeVb/prog B126 B127 B133 B137 h311 h313;  ./many.sh $l $o /tmp/lead/ms/jUb B102 B103 B109 B119 B117; ./many.sh $l $o /tmp/lead/ms/jTb B85 B95 B99
SKIP=0 /tmp/cmp/spots2 /tmp/base/b $o $o.png 60 > $o.txt; tail -1 $o.txt
