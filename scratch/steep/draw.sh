#!/bin/bash
# draw.sh LIBDIR OUT PROCS JOBFILE
mkdir -p $2; ulimit -v 6000000
export OMP_NUM_THREADS=1 LIB=$1/libqdVerifier.so.1 OUT=$2
xargs -P $3 -L1 sh -c 'LD_PRELOAD=$LIB timeout 500 $0 $1 $OUT >> $OUT.log 2>&1' < $4
