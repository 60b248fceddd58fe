#!/bin/bash
# sets.sh SETSFILE OUTFILE JOB...: tries sets of dropped rules
export SETS=$1 SETSOUT=$2; shift 2
prog(){ m=f; [ ${1:0:1} = B ] && m=b; n=${1:1}; if [ $n -le 100 ]; then j=T; elif [ $n -le 125 ]; then j=U; elif [ $n -le 140 ]; then j=V; elif [ $n -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
for j in "$@"; do echo "$(prog $j) $j"; done | xargs -P ${PROCS:-2} -L1 env L=${L:-lib} sh -c 'RULEJOB=$1 LD_PRELOAD=/tmp/fw/${L:-lib}/libqdVerifier.so.1 "$0" "$1" /tmp/fw/out > /tmp/fw/sets.log 2>&1; exit 0'
