#!/bin/bash
# run.sh PROGRAM FIRST COUNT JOBS
p=$1; f=$2; c=$3; j=${4:-3}; for ((i=0;i<j;i++)); do $p $((f+i*c/j)) $((c/j)) > $p.out.$i & done; wait; cat $p.out.? | grep -E "^[0-9]+ (end|bull|ball)" 
