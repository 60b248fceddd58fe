#!/bin/bash
# judgefor.sh JUDGE FIRST SECONDS OUT: judge s in pieces of 20 on one core, for so long
ulimit -v 4000000; export OMP_NUM_THREADS=1; : > $4; end=$((SECONDS + $3))
for ((n=$2; SECONDS<end; n+=20)); do timeout 120 $1 s $n 20 >> $4 2>&1 || echo "stopped $n" >> $4; done; echo "up to $n" >> $4
