#!/bin/bash
# pair.sh PROCS A B < lines "program job": draws each with both libraries, if not there yet
cd /tmp/foot; mkdir -p p-$2 p-$3
while read p j; do for l in $2 $3; do [ -e p-$l/$j-a.png ] || echo "$l $p $j"; done; done |
 xargs -P $1 -L1 sh -c 'LD_PRELOAD=/tmp/foot/libs/$0/libqdVerifier.so.1 OMP_NUM_THREADS=1 timeout 400 $1 $2 p-$0 >> p-$0.log 2>/dev/null'
