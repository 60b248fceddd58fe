#!/bin/bash
# d.sh LIB OUT FINER:JOB...
l=$1; o=/tmp/pat/$2; shift 2
prog(){ m=f; [ ${1:0:1} = B ] && m=b; k=${1:1}; k=${k%%@*}; if [ $k -gt 185 ]; then [ $m = f ] && echo /tmp/judgeZ/fields || echo /tmp/judgeZb/boards; return; fi; if [ $k -gt 170 ]; then [ $m = f ] && echo /tmp/judgeY/fields || echo /tmp/judgeY/boards; return; fi; if [ $k -le 100 ]; then j=T; elif [ $k -le 125 ]; then j=U; elif [ $k -le 140 ]; then j=V; elif [ $k -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
for j in "$@"; do f=${j%%:*}; k=${j#*:}; mkdir -p $o/$f; echo "$f $(prog $k) $k $o/$f"; done | xargs -P 2 -L1 sh -c 'FINER=$0 LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$1" "$2" "$3" >> /tmp/pat/log 2>&1'
