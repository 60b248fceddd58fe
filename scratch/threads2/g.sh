#!/bin/bash
# g.sh LIBNAME OUT: all boards with threads
cd /tmp/lead
(PROCS=1 ./many.sh $1 $2 /tmp/judgeVb/prog B126 B127 B129 B133 h310 h311 h312 B136) &
PROCS=1 ./many.sh $1 $2 /tmp/lead/ms/jUb B101 B102 B109 B103 B105 B113
PROCS=1 ./many.sh $1 $2 /tmp/lead/ms/jTb B80 B88 h256 h259
PROCS=1 ./many.sh $1 $2 /tmp/judgeWb/prog B142 h314; wait
