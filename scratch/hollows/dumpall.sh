#!/bin/bash
# dumps of all jobs' strokes
cd /tmp/hollows; ulimit -v 6000000; export QD=1
prog(){ case $1 in A*) n=${1#A}; if [ $n -le 100 ]; then echo /tmp/hollows/jTf; elif [ $n -le 125 ]; then echo /tmp/hollows/jUf; elif [ $n -le 140 ]; then echo /tmp/judgeVf/job; elif [ $n -le 155 ]; then echo /tmp/judgeWf/job; else echo /tmp/judgeXf/job; fi;;
 *) n=${1#B}; if [ $n -le 100 ]; then echo /tmp/lead/ms/jTb; elif [ $n -le 125 ]; then echo /tmp/lead/ms/jUb; elif [ $n -le 140 ]; then echo /tmp/judgeVb/prog; elif [ $n -le 155 ]; then echo /tmp/judgeWb/prog; else echo /tmp/judgeXb/prog; fi;; esac; }
for j in "$@"; do [ -e d/$j ] || echo "$(prog $j) $j"; done | xargs -P ${PROCS:-2} -L1 sh -c 'QD_DUMP=/tmp/hollows/d/$1.part LD_PRELOAD=/tmp/lead/hollowsdump/libqdVerifier.so.1 "$0" $1 /tmp/hollows/base >> base.log 2>&1; mv d/$1.part d/$1'
