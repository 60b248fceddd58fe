#!/bin/bash
# draw.sh NAME PROCS [NICE]: board jobs of K J H G with /tmp/sides/NAME{K,J,H,G} into /tmp/sides/pNAME
cd /tmp/sides; w=$1; mkdir -p p$w; rm -f $w.done
(for h in h82 h89 h83 h84 h87; do echo K $h; done; for h in h71 h75; do echo J $h; done; for h in 61 62 63 64 67 68 69; do echo H h$h; done; echo G h55
for i in 35 28 36 $(seq 21 50); do echo K w$i; done; for i in $(seq 21 50); do echo J v$i; echo H t$i; echo G s$i; done) | awk '!s[$0]++' |
 xargs -P $2 -L1 sh -c 'OMP_NUM_THREADS=1 timeout 400 ./'$w'$0 $1 p'$w' >>'$w'.log 2>&1'
touch $w.done
