#!/bin/bash
# all.sh LIB OUT: all boards
cd /tmp/lead; export PROCS=2; l=$1; o=$2; mkdir -p $o
./many.sh $l $o /tmp/lead/ms/jUb $(seq -f B%g 101 125)
./many.sh $l $o /tmp/lead/ms/jTb $(seq -f B%g 76 100)
./many.sh $l $o /tmp/judgeVb/prog $(seq -f B%g 126 140) h310 h311 h312 h313; ./many.sh $l $o /tmp/judgeWb/prog $(seq -f B%g 141 155)
