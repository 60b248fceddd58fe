#!/bin/bash
# draw.sh LIB OUT JOB...: like /tmp/lead/draw.sh, with sixteen samples for each pixel
l=$1; o=$2; shift 2; mkdir -p $o
prog(){ m=f; [ ${1:0:1} = B ] && m=b; n=${1:1}; if [ $n -le 100 ]; then j=T; elif [ $n -le 125 ]; then j=U; elif [ $n -le 140 ]; then j=V; elif [ $n -le 155 ]; then j=W; else j=X; fi; echo /tmp/fine/judge$j$m.prog; }
for j in "$@"; do echo "$(prog $j) $j"; done | xargs -P ${PROCS:-4} -L1 sh -c 'LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$0" "$1" '$o' >> '$o'.log 2>&1'
