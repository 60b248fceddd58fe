#!/bin/bash
# look.sh OUT FROM TO OLD NEW
o=$1; f=$2; t=$3; /tmp/sight/diffs $4 $5 ${LEAST:-40} ${FEW:-1} > /tmp/bd2/.d; wc -l < /tmp/bd2/.d; sed -n "$f,${t}p" /tmp/bd2/.d | tee /tmp/bd2/.look | nl -v$f | paste - - - -; sed 's/ [0-9]*$//' /tmp/bd2/.look > /tmp/bd2/.l
HW=16 HH=14 Z=6 COLS=8 bash /work/desk/folds/near.sh $o /tmp/bd2/.l $4 $5
