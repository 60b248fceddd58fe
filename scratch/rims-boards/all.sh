#!/bin/bash
# all.sh LIB OUT PROCS [jobs file]
cd /tmp/rims; mkdir -p $2; export OMP_NUM_THREADS=1
while read j x; do echo "$j $x"; done < ${4:-jobs} | xargs -P $3 -L1 sh -c 'mkdir -p '$2'/$0; LD_PRELOAD=/tmp/lead/'$1'/libqdVerifier.so.1 /tmp/judge$0/prog $1 /tmp/rims/'$2'/$0 >/dev/null 2>&1'
echo done > $2/done
