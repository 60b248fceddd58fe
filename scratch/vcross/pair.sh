#!/bin/bash
# pair.sh PROCS A B < lines "program job": draws each with both libraries, if not there yet
cd /tmp/vcross; mkdir -p g-$2 g-$3
while read p j; do for l in $2 $3; do [ -e g-$l/$j-a.png ] || echo "$l $p $j"; done; done |
 xargs -P $1 -L1 sh -c 'LD_PRELOAD=/tmp/vcross/libs/$0/libqdVerifier.so.1 OMP_NUM_THREADS=1 timeout 400 $1 $2 g-$0 >> g-$0.log 2>/dev/null'
