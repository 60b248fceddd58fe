#!/bin/bash
# draw.sh LIB OUT "FACTOR JOB[@VIEW]"... ; pictures in OUT/FACTOR
prog(){ m=f; b=fields; [ ${1:0:1} = B ] && m=b && b=boards; k=${1:1}; k=${k%%@*}; if [ $k -gt 185 ]; then [ $m = f ] && echo /tmp/judgeZ/fields || echo /tmp/judgeZb/boards; return; fi; if [ $k -gt 170 ]; then echo /tmp/judgeY/$b; return; fi; if [ $k -le 100 ]; then j=T; elif [ $k -le 125 ]; then j=U; elif [ $k -le 140 ]; then j=V; elif [ $k -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
l=$1; o=$2; shift 2
for x in "$@"; do set -- $x; mkdir -p $o/$1; echo "$1 $(prog $2) $2 $o/$1"; done | xargs -P ${PROCS:-1} -L1 sh -c 'FINER=$0 LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$1" "$2" "$3" >> '$o'.log 2>&1'
