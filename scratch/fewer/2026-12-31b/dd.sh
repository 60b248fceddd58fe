#!/bin/bash
# draw.sh OUT JOB...: with /tmp/fw/lib and counts of rules
o=$1; shift; mkdir -p $o; unset RULEFILE
prog(){ m=f; [ ${1:0:1} = B ] && m=b; n=${1:1}; if [ $n -le 100 ]; then j=T; elif [ $n -le 125 ]; then j=U; elif [ $n -le 140 ]; then j=V; elif [ $n -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
for j in "$@"; do echo "$(prog $j) $j"; done | xargs -P ${PROCS:-2} -L1 sh -c 'RULEJOB=$1 LD_PRELOAD=/tmp/fw/lib/libqdVerifier.so.1 "$0" "$1" '$o' >> '$o'.log 2>&1'
