#!/bin/bash
# save.sh DUMPLIB FOLDER JOB...: saved pictures of the first view
l=$1; o=$2; shift 2; mkdir -p $o $o/png
prog(){ n=${1:1}; n=${n%%@*}; if [ $n -gt 170 ]; then if [ ${1:0:1} = A ]; then echo /tmp/judgeY/fields; else echo /tmp/judgeY/boards; fi; return; fi; if [ $n -le 100 ]; then j=T; elif [ $n -le 125 ]; then j=U; elif [ $n -le 140 ]; then j=V; elif [ $n -le 155 ]; then j=W; else j=X; fi; m=b; [ ${1:0:1} = A ] && m=f; echo /tmp/n4/judge$j$m.prog; }
for j in "$@"; do echo "$(prog $j) $j"; done | xargs -P ${PROCS:-2} -L1 sh -c 'rm -f '$o'/$1 '$o'/$1.views; SAVE='$o'/$1 LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$0" "$1" '$o'/png >> '$o'/log 2>&1'
