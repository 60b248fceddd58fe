#!/usr/bin/env bash
# run.sh JUDGE LIST [v]: the surface judge on each number of a list, two at a time
ulimit -v 4000000
grep -v '^#' "$2" | cut -d' ' -f1 | xargs -P 3 -I{} sh -c "timeout 300 $1 s {} 1 $3 2>&1 | grep -v ^done"
