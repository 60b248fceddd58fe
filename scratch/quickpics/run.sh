#!/bin/bash
# run.sh PROGRAM FILTER ROUNDS DIR...: sampled profile of a benchmark for each build
. /tmp/b/env.sh; export XDG_CONFIG_HOME=/tmp/b/conf TMPDIR=/tmp/b/p
p=$1 f=$2 r=$3; shift 3; H=/work/desk/quickpics
for d in "$@"; do rm -f $H/s.$d.*; for i in $(seq $r); do taskset -c 3 env QD_SAMPLES=$H/s.$d.$i LD_PRELOAD=$H/sample.so /tmp/b/$d/${p}_benchmark --benchmark_filter="$f" 2>/dev/null | grep iterations: ; done; cat $H/s.$d.? > $H/s.$d; python3 $H/prof.py $H/s.$d ${N:-40}; done
