#!/bin/bash
# run.sh JUDGE KIND FIRST SECONDS: on three cores, 25 programs at a time, until the time is over; each tells what is done
ulimit -v 4000000; export OMP_NUM_THREADS=1; end=$((SECONDS + $4))
for i in 0 1 2; do (n=$(($3 + 100000 * i)); while [ $SECONDS -lt $end ]; do $1 $2 $n 25; n=$((n + 25)); done) & done; wait
