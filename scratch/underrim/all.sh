#!/bin/bash
# all.sh LIB OUT JOB...: whole jobs A126 to A170, tips of mills remembered; others by draw.sh
l=$1; o=$2; shift 2; mkdir -p $o
for j in "$@"; do echo $j; done | xargs -P 2 -L1 sh -c 'n=${0#A}; if [ $n -ge 126 ]; then KEY=$0- LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 /tmp/ur/j/job2 $0 '$o' >> '$o'.log 2>&1; else PROCS=1 /work/desk/underrim/draw.sh '$l' '$o' $0; fi'
