#!/bin/bash
# quick.sh LIB OUT
cd /tmp/lead; export PROCS=2
./many.sh $1 $2 /tmp/judgeVb/prog B126 B127 B133 h310 h311 h312 B137
./many.sh $1 $2 /tmp/lead/ms/jUb B101 B102 B109 B105
./many.sh $1 $2 /tmp/lead/ms/jTb h256 B88 B84 B99 B80
