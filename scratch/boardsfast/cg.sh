# cg.sh DIR PROGRAM FILTER TAG
cd /tmp/b; . ./env.sh; rm -f /tmp/bf/$4.$1*; LD_PRELOAD=/tmp/b/count2.so XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread QD_ITERATIONS=1 valgrind --tool=callgrind --instr-atstart=no --callgrind-out-file=/tmp/bf/$4.$1 $EXTRA $1/$2_benchmark --benchmark_filter="$3" > /tmp/bf/$4.$1.log 2>&1
for f in /tmp/bf/$4.$1.[0-9]*; do mv $f /tmp/bf/$4.$1; break; done
