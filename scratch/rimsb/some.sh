#!/bin/bash
# some.sh LIB OUT JOB...
export PROCS=${PROCS:-2}; l=$1; o=$2; shift 2; mkdir -p $o; cd /tmp/lead
p(){ case $1 in h*) echo /tmp/judgeVb/prog;; *) n=${1#B}; n=${n%%@*}; if ((n<=100)); then echo /tmp/lead/ms/jTb; elif ((n<=125)); then echo /tmp/lead/ms/jUb; elif ((n<=140)); then echo /tmp/judgeVb/prog; elif ((n<=155)); then echo /tmp/judgeWb/prog; else echo /tmp/judgeXb/prog; fi;; esac; }
for j in "$@"; do echo "$(p $j) $j"; done | xargs -P $PROCS -L1 sh -c 'ulimit -v 6000000; LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$0" "$1" '$o' >> '$o'.log 2>&1'
