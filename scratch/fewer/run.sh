#!/bin/bash
# run.sh b|f "SETS" : all jobs, one process
cd /tmp/fewer; export LP_NUM_THREADS=1 SETS="$2"; ulimit -v 6000000; m=$1; o=out/$m; mkdir -p $o; rm -f $o.txt
l=$([ $m = b ] && echo B || echo A)
for q in $3; do IFS=, read q2 a z <<< "$q"; set -- $q2 $a $z; for n in $(seq $2 $3); do prog/p$1$m $o $l$n >> $o.txt 2>&1; done; done
echo END >> $o.txt
