#!/bin/bash
# all.sh LIB OUT JOB...: with SAVE files in OUT/s
l=/tmp/lead/$1/libqdVerifier.so.1; o=$2; shift 2; mkdir -p $o/s; ulimit -v 6000000
prog() { local n=${1%%@*}; local k=${n:1}; if ((k<101)); then echo /tmp/lead/ms/jTb; elif ((k<126)); then echo /tmp/lead/ms/jUb; elif ((k<141)); then echo /tmp/judgeVb/prog; elif ((k<156)); then echo /tmp/judgeWb/prog; else echo /tmp/judgeXb/prog; fi; }
one() { p=$(prog $1); [ -n "$SV" ] && export SAVE=$2/s/$1; LD_PRELOAD=$3 $p $1 $2 >> $2/log 2>&1; }
export -f prog one; printf '%s\n' "$@" | xargs -P ${PROCS:-2} -I{} bash -c "one {} $o $l"
