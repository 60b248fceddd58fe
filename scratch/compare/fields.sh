#!/bin/bash
cd /tmp/cmp; mkdir -p fbase fcr
(for i in $(seq -w 1 20); do for j in "J v" "H t" "G s" "K w"; do for w in base cr; do echo "$w ${j}$i"; done; done; done
 for w in base cr; do for h in 72 73 74 76 78; do echo "$w J h$h"; done; for h in 65 66; do echo "$w H h$h"; done; for h in 53 57 58; do echo "$w G h$h"; done; for h in 81 85 86; do echo "$w K h$h"; done; done) |
 xargs -P 7 -L1 sh -c 'OMP_NUM_THREADS=1 timeout 400 ./$0$1 $2 f$0 >/dev/null 2>&1'
touch fields.done
