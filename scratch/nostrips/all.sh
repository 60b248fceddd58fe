#!/bin/bash
# all.sh LIB OUT JOB...: first views in this order, two at a time
source /tmp/ns/prog.sh; l=$1; o=$2; shift 2; mkdir -p $o; export -f prog; export l o
printf '%s\n' "$@" | xargs -P 2 -L1 bash -c '[ -e $o/$0-a.png ] || LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 $(prog $0) $0 $o' > $o.log 2>&1
