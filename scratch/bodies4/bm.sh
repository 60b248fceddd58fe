#!/bin/bash
# bm.sh "V=0 PROG" "V=128 PROG" …: shortest processor times and triangles of CreateMeshOfBoards, in turns
for r in 1 2 3; do for c in "$@"; do echo "== $c"; env -S "$c --benchmark_filter=CreateMeshOfBoards.*/1/ --benchmark_min_time=0.4 --benchmark_repetitions=2" 2>/dev/null | grep -E "real_time +[0-9]"; done; done | awk '/^==/{c=$0;next}{k=$1" "c; t=$4; if(!(k in m)||t<m[k])m[k]=t; x[k]=$NF}END{for(k in m)print k,m[k],x[k]}' | sort
