#!/bin/bash
# PROGRAM JOB : dump
n=$2; [ -e /tmp/ribs/d/$n.done ] && exit 0
ulimit -v 5000000; export OMP_NUM_THREADS=1 DUMP=/tmp/ribs/d/$n
LD_PRELOAD=/tmp/ribs/lib.dump/libqdVerifier.so.1 timeout 500 $1 $2 /tmp/ribs/p0 >> /tmp/ribs/d.log 2>&1; touch /tmp/ribs/d/$n.done
