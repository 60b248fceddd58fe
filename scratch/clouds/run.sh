#!/bin/bash
# run.sh LIB OUT JOB...: dump in OUT/dump/JOB and pictures
l=/tmp/lead/$1/libqdVerifier.so.1; o=$2; shift 2; mkdir -p $o/dump; ulimit -v 6000000
prog() { local n=${1%%@*}; local k=${n:1}; case $n in A*) if ((k<101)); then echo /tmp/lead/ms/jTf; elif ((k<126)); then echo /tmp/lead/ms/jUf; elif ((k<141)); then echo /tmp/judgeVf/job; elif ((k<156)); then echo /tmp/judgeWf/job; else echo /tmp/judgeXf/job; fi;; B*) if ((k<101)); then echo /tmp/lead/ms/jTb; elif ((k<126)); then echo /tmp/lead/ms/jUb; elif ((k<141)); then echo /tmp/judgeVb/prog; elif ((k<156)); then echo /tmp/judgeWb/prog; else echo /tmp/judgeXb/prog; fi;; esac; }
one() { p=$(prog $1); DUMP=$2/dump/$1 LD_PRELOAD=$3 $p $1 $2 >> $2/log 2>&1; }
export -f prog one; printf '%s\n' "$@" | xargs -P 2 -I{} bash -c "one {} $o $l"
