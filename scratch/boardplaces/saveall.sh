#!/bin/bash
export LD_PRELOAD=/tmp/lead/bpsave/libqdVerifier.so.1; ulimit -v 6000000; cd /tmp/bp
one() { [ -s s/$2.views ] && return; SAVE=/tmp/bp/s/$2 $1 $2 /tmp/bp/x; }
export -f one
{ for i in $(seq 101 125); do echo /tmp/lead/ms/jUb B$i; done; for i in $(seq 76 100); do echo /tmp/lead/ms/jTb B$i; done; for i in B{126..140} h310 h311 h312 h313; do echo /tmp/judgeVb/prog $i; done; } | xargs -P ${PROCS:-1} -L1 bash -c 'one $0 $1'
