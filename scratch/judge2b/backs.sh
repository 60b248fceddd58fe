#!/usr/bin/env bash
# backs.sh LIB OUT JOB...: any board's job (B76 to B215) from three sides that nobody tuned: OUT/JOB-1.png (-50,165), -2 (-50,285), -3 (from below)
l=$1; o=$2; shift 2; mkdir -p "$o"
one() { l=$1 o=$2 j=$3; n=${j:1}; if [ $n -gt 200 ]; then b=/tmp/judge2b/boards; elif [ $n -gt 185 ]; then b=/tmp/judgeZb/boards; elif [ $n -gt 170 ]; then b=/tmp/judgeY/boards; elif [ $n -gt 155 ]; then b=/tmp/n4/judgeXb.prog; elif [ $n -gt 140 ]; then b=/tmp/n4/judgeWb.prog; elif [ $n -gt 125 ]; then b=/tmp/n4/judgeVb.prog; elif [ $n -gt 100 ]; then b=/tmp/n4/judgeUb.prog; else b=/tmp/n4/judgeTb.prog; fi
v=$(cd /work/desk/screen && python3 - $j <<'P'
import sys,re; sys.path.insert(0,'.'); import nv
j=sys.argv[1]; v,ext=nv.view(j)
for e in ext:
    m=re.match(r'view.extent \*= ([\d.]+)f?;',e)
    if m: v[3]*=float(m[1])
print(' '.join(f"{j}@{v[0]:.2f},{v[1]:.2f},{v[2]:.2f},{v[3]:.2f},{t}" for t in ('-50,165','-50,285','-130,75')))
P
); [ -n "$v" ] || { echo "$j: no view"; exit; }; t=$(mktemp -d); LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 $b $v $t > /dev/null; i=0; for w in $v; do i=$((i+1)); mv "$t/$w.png" "$o/$j-$i.png"; done; rm -r "$t"; }
export -f one; printf '%s\n' "$@" | xargs -P ${PROCS:-2} -I{} bash -c "one $l $o {}"
