#!/bin/bash
# run.sh JUDGE FIRST COUNT STEP KINDS OUT: the judge in pieces of STEP numbers, one after another, each KIND in turn
ulimit -v 5000000
for ((n=0;n<$3;n+=$4)); do for k in $5; do "$1" $k $(($2+n)) $4 >> "$6" 2>&1 || echo "ENDED $?: $k $(($2+n)) $4" >> "$6"; done; done
