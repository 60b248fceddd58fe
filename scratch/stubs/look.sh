#!/bin/bash
# look.sh OUT FROM TO OLD NEW
o=$1; f=$2; t=$3; /tmp/sight/diffs $4 $5 ${LEAST:-60} ${FEW:-2} > /tmp/st/.d; wc -l < /tmp/st/.d; sed -n "$f,${t}p" /tmp/st/.d | tee /tmp/st/.look | nl -v$f | paste - - - -; sed 's/ [0-9]*$//' /tmp/st/.look > /tmp/st/.l
HW=16 HH=14 Z=6 COLS=8 bash /work/desk/folds/near.sh $o /tmp/st/.l $4 $5
