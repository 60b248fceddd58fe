#!/bin/bash
# cnt.sh DIR PROGRAM FILTER -> million instructions
cd /tmp/b; . ./env.sh; f=$(mktemp /tmp/cgXXXXXX)
OMP_NUM_THREADS=1 valgrind --tool=callgrind --callgrind-out-file=$f $1/$2_benchmark --benchmark_filter="$3" --benchmark_min_time=0.001 >/dev/null 2>$f.err
n=$(grep -h "^totals:\|^summary:" $f | head -1 | awk '{print int($2/1e6)}'); [ -z "$n" ] && n=$(grep "Collected" $f.err | awk '{print int($NF/1e6)}')
echo "$2 $3 $1 $n"; rm -f $f $f.err
