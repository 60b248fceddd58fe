#!/bin/bash
# many.sh JUDGE FIRST STEPS OUT: the surface judge in steps of 100 numbers
ulimit -v 4000000
for ((i = 0; i < $3; ++i)); do timeout 600 $1 s $(($2 + 100 * i)) 100 >> $4 2>&1 || echo "RC $? at $(($2 + 100 * i))" >> $4; done
