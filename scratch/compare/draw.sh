#!/bin/bash
# draw.sh old|new PROCS : all jobs of J H G
cd /tmp/cmp; w=$1; mkdir -p pics$w
(for i in $(seq -w 1 50); do echo "J v$i"; echo "H t$i"; echo "G s$i"; done; for i in 71 72 73 74 75 76 77 78; do echo "J h$i"; done; for i in 61 62 63 64 65 66 67 68 69; do echo "H h$i"; done; for i in 51 52 53 54 55 56 57 58 59; do echo "G h$i"; done) | shuf --random-source=<(yes) | nice -n 5 xargs -P $2 -L1 sh -c 'OMP_NUM_THREADS=2 timeout 300 ./'$w'$0 $1 pics'$w' >/dev/null 2>&1'
