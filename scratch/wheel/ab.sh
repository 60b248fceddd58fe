#!/bin/bash
# ab.sh ROUNDS A.so B.so...: least processor seconds of the wheel without and with corner
r=$1; shift
for so in "$@"; do for c in 0 0.5; do eval "b_$(basename ${so%.so})_${c/./}=99"; done; done
for ((i=0;i<r;i++)); do for so in "$@"; do n=$(basename ${so%.so}); for c in 0 0.5; do t=$(LD_PRELOAD=$so ./one $c | sed -n 's/.*: \([0-9.]*\) s.*/\1/p'); v=b_${n}_${c/./}; [ "$(echo "$t < ${!v}" | bc)" = 1 ] && eval "$v=$t"; done; done; done
for so in "$@"; do n=$(basename ${so%.so}); a=b_${n}_0; b=b_${n}_05; echo "$n: ${!a} ${!b}"; done
