#!/bin/bash
# score.sh NAME: draw all of jobs.list and the old gallery of boards with NAME.lib; score against fine ones
cd /tmp/runins; n=$1; mkdir -p pics/$n; export LD_LIBRARY_PATH=$PWD/$n.lib OMP_NUM_THREADS=1
{ cat jobs.list; for j in b0 b1 b2 n0 n1 q0 e0 e1 u0 m00 m01 m02 m03 m04 m05 m06 m07 m08 m09 m1 r0 s; do echo P $j; done; } | xargs -P 4 -L1 bash -c 'if [ $0 = P ]; then mkdir -p pics/'$n'/p; BOARDS=1 tl/p $1 pics/'$n'/p; else ./base$0 $1 pics/'$n'; fi' > pics/$n/log 2>&1
[ $n = base ] || { ./sc truth pics/base pics/$n; ./sc tl/pics/truth pics/base/p pics/$n/p; }
