# perf.sh DIR PROGRAM FILTER [SECONDS]: where the processor time goes, own time by function
cd /tmp/b; . ./env.sh; export XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread TMPDIR=/tmp/b/p
LD_PRELOAD=/tmp/b/count2.so perf record -F 5000 -o /tmp/cuts.perf taskset -c ${CORE:-7} ./$1/$2_benchmark --benchmark_filter="$3" --benchmark_min_time=${4:-2} 2>/dev/null | tail -1
perf report -i /tmp/cuts.perf --stdio 2>/dev/null | grep -v '^#' | grep -v '^$' | head -${N:-30} | cut -c1-210
