#!/bin/bash
# all.sh LIB OUT : jobs from stdin "Sf A51"
export LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1 LP_NUM_THREADS=1 OMP_NUM_THREADS=1
ulimit -v 8000000
xargs -P2 -L1 sh -c './p$0 $1 '$2' >>'$2'.log 2>&1'
