# faults.sh "PROGRAM FILTER" DIR...: page faults and milliseconds of 20 and 60 rounds
cd /tmp/b; . ./env.sh; export XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread TMPDIR=/tmp/b/p; set -- $1 "${@:2}"; p=$1; f=$2; shift 2
for d; do  for n in 20 60; do QD_ITERATIONS=$n LD_PRELOAD=/tmp/b/count2.so perf stat -e page-faults,task-clock $d/${p}_benchmark --benchmark_filter=$f 2>&1 | grep -E 'faults|clock' | awk -v d=$d -v n=$n '{printf "%s %s %s %s; ", d,n,$1,$2}'; done; echo; done
