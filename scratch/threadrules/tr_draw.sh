#!/bin/bash
# tr_draw.sh LIB OUT [JOB...]  (env DROP, RULEFILE)
export L=/tmp/lead/$1/libqdVerifier.so.1 O=$2; shift 2; mkdir -p $O; ulimit -v 6000000
prog() { n=${1#?}; case $1 in h31[0-3]) echo /tmp/judgeVb/prog;; h31[45]) echo /tmp/judgeWb/prog;; B*) [ $n -le 100 ] && echo /tmp/lead/ms/jTb || { [ $n -le 125 ] && echo /tmp/lead/ms/jUb || { [ $n -le 140 ] && echo /tmp/judgeVb/prog || echo /tmp/judgeWb/prog; }; };; esac; }
for j in "$@"; do echo $(prog $j) $j; done | xargs -P ${PROCS:-2} -L1 sh -c 'RULEJOB=$1 LD_PRELOAD=$L "$0" "$1" "$O" >> "$O.log" 2>&1'
