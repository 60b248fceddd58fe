# sp.sh DIR PROGRAM FILTER ITERATIONS TAG: samples
. /tmp/b/env.sh; export XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread TMPDIR=/tmp/b/p QD_ITERATIONS=$4
taskset -c ${C:-4} env PROF_OUT=/tmp/vol/$5.$1.s LD_PRELOAD="/tmp/b/count2.so /tmp/vol/prof.so" /tmp/b/$1/$2_benchmark --benchmark_filter="$3" 2>/dev/null | tail -1
