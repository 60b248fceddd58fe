#!/bin/bash
# look.sh OUT.png FROM TO OLD NEW...: groups FROM to TO of `diffs OLD NEW`, near, side by side
o=$1; f=$2; t=$3; shift 3; [ "$1/.d-$(basename $2)" -nt $2 ] || /tmp/sight/diffs $1 $2 ${LEAST:-60} ${FEW:-2} > $1/.d-$(basename $2)
wc -l < $1/.d-$(basename $2); sed -n "$f,${t}p" $1/.d-$(basename $2) | tee /tmp/sight/.look | nl -v$f | paste - - - - ; sed 's/ [0-9]*$//' /tmp/sight/.look > /tmp/sight/.l
HW=${HW:-16} HH=${HH:-14} Z=${Z:-6} COLS=${COLS:-8} bash /work/desk/folds/near.sh $o /tmp/sight/.l "$@"
