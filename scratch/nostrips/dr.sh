#!/bin/bash
# dr.sh V JOB...: draws recorded jobs with g-V into g/V
v=$1; shift; mkdir -p /tmp/ns/g/$v; cd /tmp/ns/d; l=(); for j in $*; do [ -e /tmp/ns/g/$v/$j.s-a.png ] && [ -z "$F" ] || l+=($j.s); done; [ ${#l[@]} = 0 ] || LP_NUM_THREADS=2 ../g-$v ../g/$v a ${l[@]/#//tmp/ns/d/}
