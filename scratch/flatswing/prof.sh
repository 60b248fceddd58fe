#!/bin/bash
# prof.sh DIR FILTER N [FUNCTION]
. /tmp/b/env.sh; export XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread
taskset -c ${CORE:-5} env PROF_OUT=/tmp/fl/pr.$1 QD_ITERATIONS=${IT:-8} LD_PRELOAD="/tmp/b/count2.so /work/desk/cutspeed/prof.so" /tmp/b/$1/fiveAxes_benchmark --benchmark_filter=$2 2>&1 | grep Finish
python3 /work/desk/cutspeed/sample.py /tmp/b/$1/fiveAxes_benchmark /tmp/fl/pr.$1 $3 $4
