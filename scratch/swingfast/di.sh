#!/bin/bash
# di.sh OUT FILTER FUNCTION MIN: executed instructions
. /tmp/b/env.sh; export XDG_CONFIG_HOME=/tmp/b/conf TMPDIR=/tmp/b/p; rm -f /tmp/sf/di.$1*; QD_ITERATIONS=1 LD_PRELOAD=/tmp/b/count2.so valgrind --tool=callgrind --dump-instr=yes --instr-atstart=no --callgrind-out-file=/tmp/sf/di.$1 /tmp/b/$1/fiveAxes_benchmark --benchmark_filter=$2 >/dev/null 2>&1
python3 /tmp/sf/hot.py /tmp/sf/di.$1.1 /tmp/b/$1/fiveAxes_benchmark "$3" $4 | sed 's/<_Z.*//'
