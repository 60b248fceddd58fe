#!/bin/bash
# zoom.sh OUT.png TIMES SAVEDFOLDER "JOB X,Y"...: true geometry enlarged, with lines and without
o=$1; t=$2; s=$3; shift 3; d=$(mktemp -d); fs=(); n=0
for p in "$@"; do set -- $p; for e in "" 1; do n=$((n+1)); mkdir $d/$n; (export ZOOM=$2,$t; [ -n "$e" ] && export NOEDGES=1; /tmp/thr/replay $d/$n a $s/$1 >/dev/null 2>&1); /tmp/lead/crop $d/$n/$1-a.png 232 74 800 800 1 $d/$n.png; fs+=($d/$n.png); done; done
/work/desk/gallery/sheet $o ${COLS:-2} "${fs[@]}"; rm -r $d
