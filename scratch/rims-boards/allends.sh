#!/bin/bash
# allends LIBDIR OUT : ends of all jobs
export OMP_NUM_THREADS=1; ulimit -v 6000000
for x in Mb Nb Ob Pb; do /tmp/judge$x/prog | awk -v x=$x '{print x, $1}'; done | xargs -P 3 -L1 sh -c 'LD_PRELOAD='$1'/libqdVerifier.so.1 WHERE=1 timeout 300 /tmp/rims/ends$0 $1 > '$2'/$1.txt 2>&1'
touch $2/done
