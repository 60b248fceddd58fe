#!/bin/bash
# dr.sh LIB OUT < views
cd /tmp/lead; lib=/tmp/lead/$1/libqdVerifier.so.1; o=$2; mkdir -p $o; ulimit -v 6000000
prog() { local n=${1:1}; n=${n%%@*}; case $1 in A*) [ $n -le 100 ] && echo ms/jTf && return; [ $n -le 125 ] && echo ms/jUf && return; [ $n -le 140 ] && echo /tmp/judgeVf/job && return; [ $n -le 155 ] && echo /tmp/judgeWf/job && return; echo /tmp/judgeXf/job;; B*) [ $n -le 100 ] && echo ms/jTb && return; [ $n -le 125 ] && echo ms/jUb && return; [ $n -le 140 ] && echo /tmp/judgeVb/prog && return;  [ $n -le 155 ] && echo /tmp/judgeWb/prog && return; echo /tmp/judgeXb/prog;; esac; }
# all views of a job in one run
declare -A v; while read j; do k=${j%%@*}; v[$k]+=" $j"; done
for k in "${!v[@]}"; do echo "$(prog $k)${v[$k]}"; done | xargs -P ${PROCS:-2} -L 1 sh -c 'p=$0; LD_PRELOAD='$lib' $p "$@" '$o' >> '$o'/log 2>&1'
