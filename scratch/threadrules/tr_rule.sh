#!/bin/bash
# tr_rule.sh RULE...: draws jobs in which a rule decides, without it (several with + are left out together)
for r in "$@"; do
  js=$(python3 - "$r" <<'P'
import sys
rs=sys.argv[1].split('+'); js=set()
for l in open('/tmp/tr/counts'):
    p=l.split()
    if any(q.split(':')[0] in rs for q in p[1:]) or any(r in ('29','48','61','62','81','82','83') for r in rs): js.add(p[0])
print(*sorted(js))
P
)
  DROP=${r//+/,} PROCS=${PROCS:-2} /work/desk/threadrules/tr_draw.sh trR /tmp/tr/d$r $js
  d=""; for f in /tmp/tr/d$r/*.png; do b=$(basename $f .png); cmp -s $f /tmp/tr/r0/$b.png || d="$d $b"; done
  echo "$r: $(echo $js | wc -w) jobs, differ $(echo $d | wc -w):$d" >> /tmp/tr/result
done
