#!/usr/bin/env bash
n=$1; d=/tmp/shape/f$n; mkdir -p $d; cd /work/desk/shape/bin
export XDG_CONFIG_HOME=/tmp/shapecfg OFF=$n OMP_NUM_THREADS=1
timeout 900 ./gallery b n $d > $d/log 2>&1
./differ /tmp/shape/base $d | tr '\n' ';' > /tmp/shape/full$n
