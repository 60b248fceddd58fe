#!/bin/bash
# fin.sh LIB OUT.png JOB X Y W H TIMES FACTOR...: one place at several nail distances
l=$1; o=$2; j=$3; x=$4; y=$5; w=$6; h=$7; t=$8; shift 8; d=$(mktemp -d); fs=()
for f in "$@"; do FINER=$f PROCS=1 /tmp/lead/all250.sh $l $d/$f $j >/dev/null; /tmp/lead/crop $d/$f/$j-a.png $x $y $w $h $t $d/$f.png; fs+=($d/$f.png); done
/work/desk/gallery/sheet $o ${COLS:-1} "${fs[@]}"; rm -r $d
