#!/bin/bash
# one.sh LIB JUDGE JOB -> pics/LIB/JOB-*.png; drops pictures equal to pics/old
cd /tmp/sq; ulimit -v 6000000; mkdir -p pics/$1
LD_PRELOAD=/tmp/sq/$1/libqdVerifier.so.1 OMP_NUM_THREADS=1 timeout 400 ./fin$2 $3 pics/$1 > pics/$1.$3.log 2>&1
[ $1 = old ] || for f in pics/$1/$3-*.png pics/$1/$3.png; do [ -e $f ] && cmp -s $f pics/old/$(basename $f) && rm $f; done
echo "$2 $3" >> pics/$1.done
