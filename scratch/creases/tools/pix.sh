#!/bin/bash
# pix.sh FACTOR JOB PX PY R
cd /tmp/cr2; r=r/$1/$2; [ -e $r ] || r=/tmp/ns/r/$2
v=$(python3 - $2 <<'P'
import sys; sys.argv=['x',sys.argv[1]]; sys.path.insert(0,'/work/desk/screen'); import nv,re
v,ext=nv.view(sys.argv[1])
for e in ext:
    m=re.match(r'view.extent \*= ([\d.]+)f?;',e)
    if m: v[3]*=float(m[1])
print(','.join(map(str,v)))
print([e for e in ext],file=sys.stderr)
P
); ./pix $r $v $3 $4 $5 $6
