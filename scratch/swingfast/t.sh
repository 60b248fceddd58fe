#!/bin/bash
# t.sh ROUNDS FILTER DIR...: shortest processor time per variant, interleaved
n=$1 f=$2; shift 2; . /tmp/b/env.sh; p=${P:-fiveAxes}
for ((i=0;i<n;i++)); do for d in "$@"; do
 QD_ITERATIONS=${IT:-3} LD_PRELOAD=/tmp/b/count2.so XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread taskset -c ${CORE:-5} /tmp/b/$d/${p}_benchmark --benchmark_format=csv --benchmark_filter="$f" 2>/dev/null | grep iterations: | sed "s/^/$d,/"
done; done | python3 -c "
import sys,collections
b=collections.defaultdict(lambda:collections.defaultdict(list))
for l in sys.stdin:
    q=l.strip().split(','); b[q[1]][q[0]].append(float(q[4]))
ds=sys.argv[1:]
for n,v in b.items():
    m=[sorted(v[d]) for d in ds]
    print('%-45s'%n.strip('\"')[:45],'  '.join('%s %7.2f (%.3f)'%(d,x[0],x[0]/m[0][0]) for d,x in zip(ds,m)))
" "$@"
