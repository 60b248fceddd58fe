#!/bin/bash
# g.sh LIB OUT "ENV…" [PROCS]: the fifty newest jobs on boards
l=$1 o=$2; mkdir -p $o; ulimit -v 6000000
(for i in $(seq 76 100); do echo /tmp/lead/ms/jTb B$i; done; for i in $(seq 101 125); do echo /tmp/lead/ms/jUb B$i; done) |
LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 xargs -P ${4:-2} -L1 sh -c 'env '"$3"' $0 $1 '$o' >> '$o'.log 2>&1'
