#!/bin/bash
# fast.sh LIB OUT JOB... : first views of A126 to A170 with remembered tips, others by draw.sh; 2 at a time
l=$1; o=$2; shift 2; mkdir -p $o
for j in "$@"; do echo $j; done | xargs -P ${PROCS:-2} -L1 sh -c 'n=${0#A}; if [ $n -ge 126 ]; then KEY=$0-$FINER- LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 /tmp/flecks/job1 $0 '$o' >> '$o'.log 2>&1; else PROCS=1 /tmp/n4/draw.sh '$l' '$o' $0; fi'
