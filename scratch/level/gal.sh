#!/bin/bash
cd /tmp/level
(printf '%s\n' "L h98" "L h99" "K h85" "K w15" "J v18" "G s18" "L x07" "L x06" "K w18" "J v14" "G s14" "G s04" "J v02" "H t01" "H t09" "G s03" "J v12"; for i in $(seq -w 1 20); do for j in "L x" "K w" "J v" "H t" "G s"; do echo "$j$i"; done; done) | awk '!s[$0]++' |
 xargs -P 3 -L1 sh -c 'OMP_NUM_THREADS=1 timeout 400 /tmp/level/job$0 $1 /tmp/level/pic >/dev/null 2>&1'
touch gal.done
