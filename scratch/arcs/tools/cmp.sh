#!/bin/bash
# cmp.sh OUT.png R TIMES "JOB X Y"... -- FOLDER...: places side by side, a row each
o=$1; r=$2; t=$3; shift 3; ps=(); while [ "$1" != -- ]; do ps+=("$1"); shift; done; shift
d=$(mktemp -d); n=100; fs=()
for p in "${ps[@]}"; do set -- "$@"; q=($p); for f in "$@"; do n=$((n+1)); /tmp/lead/crop $f/${q[0]}-a.png $((q[1]-r)) $((q[2]-r)) $((2*r)) $((2*r)) $t $d/$n.png; fs+=($d/$n.png); done; done
/work/desk/gallery/sheet $o $# "${fs[@]}"; rm -r $d
