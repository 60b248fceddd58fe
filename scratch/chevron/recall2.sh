#!/bin/bash
cd /tmp/chevron; while kill -0 7297 2>/dev/null; do sleep 3; done
one(){ [ -e r/$1 ] && return; n=${1#A}; if [ $n -le 100 ]; then p=/tmp/lead/ms/jTf; elif [ $n -le 125 ]; then p=/tmp/lead/ms/jUf; elif [ $n -le 140 ]; then p=/tmp/judgeVf/job; elif [ $n -le 155 ]; then p=/tmp/judgeWf/job; else p=/tmp/judgeXf/job; fi
REC=/tmp/chevron/r/$1.part LD_PRELOAD=/tmp/lead/chrec/libqdVerifier.so.1 $p $1 rp >> rec.log 2>&1; mv r/$1.part r/$1; }
export -f one; ulimit -v 6000000
seq 170 -1 76 | sed s/^/A/ | xargs -P ${P:-1} -I{} bash -c 'one {}'
