#!/bin/bash
# run.sh JUDGE FIRST CHUNKS: chunks of 200 numbers of mode s
ulimit -v 4000000
for ((i = 0; i < $3; ++i)); do "$1" s $(($2 + 200 * i)) 200 v; done
