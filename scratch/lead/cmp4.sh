#!/bin/bash
# cmp4.sh OUT JOB X Y W H TIMES DIR...
out=$1; job=$2; x=$3; y=$4; w=$5; h=$6; t=$7; shift 7; fs=(); i=0
for d in "$@"; do /tmp/lead/crop $d/$job${V:--a}.png $x $y $w $h $t /tmp/lead/q$i.png; fs+=(/tmp/lead/q$i.png); i=$((i+1)); done
/work/desk/gallery/sheet $out ${COLS:-4} "${fs[@]}"
