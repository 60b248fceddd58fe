#!/bin/bash
# draw.sh OUT JOB...   with DROP, RULEFILE in env
export lib=/tmp/lead/${LIB:-fw2}/libqdVerifier.so.1; export d=$1; shift; mkdir -p $d; ulimit -v 6000000
one() { j=$1; n=${j#B}; if [[ $j == h* ]]; then p=/tmp/judgeVb/prog; elif [ $n -le 100 ]; then p=/tmp/lead/ms/jTb; elif [ $n -le 125 ]; then p=/tmp/lead/ms/jUb; elif [ $n -le 140 ]; then p=/tmp/judgeVb/prog; elif [ $n -le 155 ]; then p=/tmp/judgeWb/prog; else p=/tmp/judgeXb/prog; fi
RULEJOB=$j LD_PRELOAD=$lib $p $j $d >> $d.log 2>&1; }
export -f one
printf '%s\n' "$@" | xargs -P ${PROCS:-3} -I{} bash -c 'one {}'
