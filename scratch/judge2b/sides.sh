#!/usr/bin/env bash
# sides.sh LIB OUT JOB...: the same jobs from five other sides: OUT/JOB-1.png (from behind) to -5.png (from below)
l=$1; o=$2; shift 2; mkdir -p "$o"
one() { l=$1 o=$2 j=$3; v=$(cd /work/desk/screen && python3 - $j <<'P'
import sys,re; sys.path.insert(0,'.'); import nv
j=sys.argv[1]; v,ext=nv.view(j)
for e in ext:
    m=re.match(r'view.extent \*= ([\d.]+)f?;',e)
    if m: v[3]*=float(m[1])
print(' '.join(f"{j}@{v[0]:.2f},{v[1]:.2f},{v[2]:.2f},{v[3]:.2f},{t}" for t in ('-50,120','-50,210','-50,300','-25,75','-130,30')))
P
); t=$(mktemp -d); LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 ${BIN:-/tmp/judge2b}/boards $v $t > /dev/null; i=0; for w in $v; do i=$((i+1)); mv "$t/$w.png" "$o/$j-$i.png"; done; rm -r "$t"; }
export -f one; printf '%s\n' "$@" | xargs -P ${PROCS:-2} -I{} bash -c "one $l $o {}"
