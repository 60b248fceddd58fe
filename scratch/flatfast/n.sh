# n.sh DIR FILTER: callgrind own functions
cd /tmp/b; . ./env.sh; LD_PRELOAD=/tmp/b/count2.so XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread QD_ITERATIONS=1 valgrind --tool=callgrind --instr-atstart=no --callgrind-out-file=/tmp/ff/cg.$1 $1/fiveAxes_benchmark --benchmark_filter=$2 > /tmp/ff/cg.$1.log 2>&1
