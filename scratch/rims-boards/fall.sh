#!/bin/bash
cd /tmp/rims; export OMP_NUM_THREADS=1; mkdir -p fold fnew
xargs -P $1 -L1 sh -c 'mkdir -p fold/$0 fnew/$0; LD_PRELOAD=/tmp/lead/f4/libqdVerifier.so.1 $1 $2 fold/$0 >/dev/null 2>&1;  LD_PRELOAD=/tmp/lead/rims-fin/libqdVerifier.so.1 $1 $2 fnew/$0 >/dev/null 2>&1; echo $0 $2 >> fdone' < fjobs
