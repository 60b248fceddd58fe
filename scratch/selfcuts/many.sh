#!/usr/bin/env bash
# many.sh JUDGE FIRST COUNT OUT [JOBS]: the surface judge on new numbers, ten a process
ulimit -v 6000000
seq $2 10 $(($2 + $3 - 1)) | xargs -P ${5:-2} -I{} sh -c "timeout 900 $1 s {} 10 2>&1 | grep -v ^done" > $4
echo finished >> $4
