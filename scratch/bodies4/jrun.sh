#!/bin/bash
# jrun.sh JUDGE FIRST COUNT OUT: judge s in chunks of 100 on one core
ulimit -v 4000000; export OMP_NUM_THREADS=1; : > $4
for ((n=$2; n<$2+$3; n+=${STEP:-100})); do $1 s $n ${STEP:-100} >> $4 2>&1 || echo "crash $n" >> $4; done
