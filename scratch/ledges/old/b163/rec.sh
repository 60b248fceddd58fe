#!/bin/bash
# rec.sh LIB OUT RECDIR JOB...: first views of all jobs, recording strokes
l=$1; o=$2; export R=$3; shift 3; mkdir -p $o $R
prog(){ m=f; [ ${1:0:1} = B ] && m=b; n=${1:1}; n=${n%%@*}; if [ $n -gt 185 ]; then [ $m = f ] && echo /tmp/judgeZ/fields || echo ${ZB:-/tmp/judgeZb/boards}; return; fi; if [ $n -gt 170 ]; then [ $m = f ] && echo /tmp/judgeY/fields || echo /tmp/judgeY/boards; return; fi; if [ $n -le 100 ]; then j=T; elif [ $n -le 125 ]; then j=U; elif [ $n -le 140 ]; then j=V; elif [ $n -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
for j in "$@"; do echo "$(prog $j) $j"; done | xargs -P ${PROCS:-2} -L1 sh -c 'REC=${R:+$R/$1} LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$0" "$1" '$o' >> '$o'.log 2>&1'
