#!/bin/bash
# draw2.sh NAME PROCS: all jobs of ./jobs with NAME{L,K,J,H,G} into pNAME
cd /tmp/sides; cp -n /work/desk/sides/jobs .; w=$1; mkdir -p p$w; rm -f $w.done $w.log
xargs -P $2 -L1 sh -c 'OMP_NUM_THREADS=1 timeout 400 ./'$w'$0 $1 p'$w' >>'$w'.log 2>&1 || echo FAILED $0 $1 >>'$w'.log' < ${3:-jobs}
touch $w.done
