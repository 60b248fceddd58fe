#!/bin/bash
# draw.sh LIB OUT JOB...: whole pictures (as ../strokes/draw.sh, with A156 to B170)
lib=/tmp/lead/$1/libqdVerifier.so.1; o=$2; shift 2; mkdir -p $o; cd /tmp/lead
prog() { local n=${1:1}; n=${n%%@*}; case $1 in h32*) echo /tmp/judgeXb/prog;; A*) [ $n -le 100 ] && echo ms/jTf && return; [ $n -le 125 ] && echo ms/jUf && return; [ $n -le 140 ] && echo /tmp/judgeVf/job && return; [ $n -le 155 ] && echo /tmp/judgeWf/job && return; echo /tmp/judgeXf/job;; B*) [ $n -le 100 ] && echo ms/jTb && return; [ $n -le 125 ] && echo ms/jUb && return; [ $n -le 140 ] && echo /tmp/judgeVb/prog && return;  [ $n -le 155 ] && echo /tmp/judgeWb/prog && return; echo /tmp/judgeXb/prog;; esac; }
for j in "$@"; do echo "$(prog $j) $j"; done | xargs -P ${PROCS:-2} -L 1 sh -c 'LD_PRELOAD='$lib' "$0" "$1" '$o' >> '$o'/log 2>&1'
