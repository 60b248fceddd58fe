# f.sh PROGRAM FILTER DIR...: page faults of each run
. /tmp/b/env.sh; p=$1; f=$2; shift 2
for d in "$@"; do echo "== $d"; LD_PRELOAD=/tmp/vol/faults.so XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread TMPDIR=/tmp/b/p taskset -c 6 /tmp/b/$d/${p}_benchmark --benchmark_min_time=0.3 --benchmark_filter="$f" 2>&1 >/dev/null | grep faults | tail -${T:-2}; done
