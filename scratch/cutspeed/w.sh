#!/bin/bash
# w.sh PROGRAM FILTER ITERATIONS ROUNDS DIR...: shortest processor time with a fixed number of iterations
cd /tmp/b; . ./env.sh; p=$1 f=$2 it=$3 n=$4; shift 4
for ((i=0;i<n;i++)); do for d in "$@"; do
 t=$(QD_ITERATIONS=$it LD_PRELOAD=/tmp/b/count2.so XDG_CONFIG_HOME=/tmp/b/conf TMPDIR=/tmp/b/p taskset -c ${CORE:-3} $d/${p}_benchmark --benchmark_format=csv "--benchmark_filter=$f" 2>/dev/null | grep iterations: )
 while IFS=, read -r name its real cpu rest; do echo "$name $d $cpu"; done <<< "$t"
done; done | python3 -c "
import sys,collections
b=collections.defaultdict(lambda:collections.defaultdict(list))
for l in sys.stdin:
    if len(l.split())<3: continue
    n,d,c=l.split(); b[n][d].append(float(c))
ds=sys.argv[1:]
for n,v in b.items():
    m=[sorted(v[d]) for d in ds]
    print('%-60s'%n, ' '.join('%9.4g (%9.4g)'%(x[0],x[len(x)//4]) for x in m), '%.3f %.3f'%(m[-1][0]/m[0][0], m[-1][len(m[-1])//4]/m[0][len(m[0])//4]))
" "$@"
