#!/bin/bash
# fork.sh PROCS LIST: P,O,N jobs, cut once, both rules
export OMP_NUM_THREADS=1 SETS="A=0;OLDRULE=1"; ulimit -v 6000000; cd /tmp/cusps
xargs -P $1 -L1 sh -c 'LD_PRELOAD=/tmp/cusps/both3/libqdVerifier.so.1 timeout 600 ./f$0 $1 K >>K.log 2>&1' < $2
touch F.done
