#!/bin/bash
# pair.sh NAME LIB
cd /tmp/runins; n=$1; rm -rf pics/$n; mkdir -p pics/$n/p; export LD_LIBRARY_PATH=$PWD/$2.lib OMP_NUM_THREADS=1
{ for j in b0 b1 b2 n0 n1 q0 e0 e1 u0 m00 m01 m02 m03 m04 m05 m06 m07 m08 m09 m1 r0 s; do echo P $j; done;  grep -v "n32" jobs.list; } | xargs -P 3 -L1 bash -c 'if [ $0 = P ]; then BOARDS=1 tl/p $1 pics/'$n'/p; else ./base$0 $1 pics/'$n'; fi' > pics/$n/log 2>&1
