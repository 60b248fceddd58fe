#!/bin/bash
# draw.sh LIB OUT JOB...: any of the 190 jobs, each by its program
cd /tmp/lead; l=$1; o=$2; shift 2; mkdir -p $o
prog(){ case $1 in A*) n=${1#A}; if [ $n -le 100 ]; then echo /tmp/lead/ms/jTf; elif [ $n -le 125 ]; then echo /tmp/lead/ms/jUf; elif [ $n -le 140 ]; then echo /tmp/judgeVf/job; elif [ $n -le 155 ]; then echo /tmp/judgeWf/job; else echo /tmp/judgeXf/job; fi;;
 *) n=${1#B}; if [ $n -le 100 ]; then echo /tmp/lead/ms/jTb; elif [ $n -le 125 ]; then echo /tmp/lead/ms/jUb; elif [ $n -le 140 ]; then echo /tmp/judgeVb/prog; elif [ $n -le 155 ]; then echo /tmp/judgeWb/prog; else echo /tmp/judgeXb/prog; fi;; esac; }
for j in "$@"; do echo "$(prog $j) $j"; done | xargs -P ${PROCS:-4} -L1 sh -c 'LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$0" "$1" '$o' >> '$o'.log 2>&1'
