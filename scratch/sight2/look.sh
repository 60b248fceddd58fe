#!/bin/bash
# look.sh OUT.png FROM TO OLD NEW...: groups FROM to TO of `diffs OLD NEW` (most first), near, side by side
o=$1; f=$2; t=$3; shift 3; l=/tmp/sight2/.d-$(basename $1)-$(basename $2); /tmp/sight/diffs $1 $2 ${LEAST:-60} ${FEW:-2} > $l
wc -l < $l; sed -n "$f,${t}p" $l | tee /tmp/sight2/.look | nl -v$f | paste - - - - ; sed 's/ [0-9]*$//' /tmp/sight2/.look > /tmp/sight2/.l
HW=${HW:-16} HH=${HH:-14} Z=${Z:-6} COLS=${COLS:-8} bash /work/desk/folds/near.sh $o /tmp/sight2/.l "$@"
