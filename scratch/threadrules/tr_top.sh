#!/bin/bash
# TOP=5 tr_top.sh RULE...: the jobs in which the rule decides most often
for r in "$@"; do
  js=$(python3 - "$r" ${TOP:-5} <<'P'
import sys,collections
rs=sys.argv[1].split('+'); js=collections.Counter()
for l in open('/tmp/tr/counts'):
    p=l.split()
    for q in p[1:]:
        a,b=q.split(':')
        if a in rs: js[p[0]]+=int(b)
print(*[j for j,n in js.most_common(int(sys.argv[2]))])
P
)
  DROP=${r//+/,} PROCS=${PROCS:-2} /work/desk/threadrules/tr_draw.sh trR /tmp/tr/d$r $js
  d=""; for f in /tmp/tr/d$r/*.png; do b=$(basename $f .png); cmp -s $f /tmp/tr/r0/$b.png || d="$d $b"; done
  echo "$r: $(echo $js | wc -w) jobs, differ $(echo $d | wc -w):$d" >> /tmp/tr/result
done
