#!/bin/bash
# few.sh LIB OUT JOB...
l=$1; o=$2; shift 2; mkdir -p $o; cd /tmp/lead
pr() { n=${1:1}; case $1 in A*) [ $n -le 100 ] && echo /tmp/lead/ms/jTf || { [ $n -le 125 ] && echo /tmp/lead/ms/jUf || { [ $n -le 140 ] && echo /tmp/judgeVf/job || echo /tmp/judgeWf/job; }; };; B*) [ $n -le 100 ] && echo /tmp/lead/ms/jTb || { [ $n -le 125 ] && echo /tmp/lead/ms/jUb || { [ $n -le 140 ] && echo /tmp/judgeVb/prog || echo /tmp/judgeWb/prog; }; };; esac; }
for j in "$@"; do echo "$(pr ${j%%@*}) $j"; done | LD_PRELOAD= xargs -P 2 -L 1 sh -c 'LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$0" "$1" '$o' >> '$o'.log 2>&1'
