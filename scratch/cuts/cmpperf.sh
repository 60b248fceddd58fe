# cmpperf.sh PROGRAM FILTER N OLD NEW [ROUNDS]: milliseconds per function of N iterations in both builds
cd /tmp/b; . ./env.sh; export XDG_CONFIG_HOME=/work/desk/quickmesh2/one-thread TMPDIR=/tmp/b/p
for d in $4 $5; do QD_ITERATIONS=$3 LD_PRELOAD=/tmp/b/count2.so perf record -F 5000 -o /tmp/cuts.p.$d taskset -c ${CORE:-7} ./$d/$1_benchmark --benchmark_filter="$2" >/dev/null 2>&1; perf report -i /tmp/cuts.p.$d --stdio -F sample,symbol 2>/dev/null | grep -v '^#' | grep -v '^$' > /tmp/cuts.r.$d; done
python3 - $3 /tmp/cuts.r.$4 /tmp/cuts.r.$5 <<'P'
import sys,re
n=int(sys.argv[1]); R=[]
for f in sys.argv[2:]:
    d={}
    for l in open(f):
        m=re.match(r'\s*(\d+)\s+\[(.)\] (.*)',l)
        if m: k=re.sub(r'\(.*|<.*','',m[3].replace('(anonymous namespace)::','')).replace('Verifier::','')[:90].strip(); d[k]=d.get(k,0)+int(m[1])*0.2/n
    R.append(d)
a,b=R; print('total %.2f %.2f'%(sum(a.values()),sum(b.values())))
for k in sorted(set(a)|set(b),key=lambda k:-max(a.get(k,0),b.get(k,0)))[:45]: print('%7.2f %7.2f  %s'%(a.get(k,0),b.get(k,0),k))
P
