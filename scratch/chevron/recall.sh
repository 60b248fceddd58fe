#!/bin/bash
cd /tmp/chevron; mkdir -p r rp
one(){ [ -e r/$1 ] && return; n=${1#B}; if [ $n -le 100 ]; then p=/tmp/lead/ms/jTb; elif [ $n -le 125 ]; then p=/tmp/lead/ms/jUb; elif [ $n -le 140 ]; then p=/tmp/judgeVb/prog; elif [ $n -le 155 ]; then p=/tmp/judgeWb/prog; else p=/tmp/judgeXb/prog; fi
REC=/tmp/chevron/r/$1.part LD_PRELOAD=/tmp/lead/chrec/libqdVerifier.so.1 $p $1 rp >> rec.log 2>&1; mv r/$1.part r/$1; }
export -f one; ulimit -v 6000000
seq 170 -1 76 | sed s/^/B/ | xargs -P 2 -I{} bash -c 'one {}'
