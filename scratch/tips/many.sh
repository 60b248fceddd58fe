#!/bin/bash
# many.sh JUDGE KIND FIRST STEPS OUT: the judge in steps of 100
ulimit -v 4000000
for ((i=0;i<$4;i++)); do nice timeout 900 $1 $2 $(($3+100*i)) 100 >> $5 2>&1; done
