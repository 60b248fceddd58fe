#!/bin/bash
# all.sh LIB OUT PROCS JOBSFILE
cd /tmp/bo; mkdir -p $2; export OMP_NUM_THREADS=1; ulimit -v 4000000
cat $4 | xargs -P $3 -L1 sh -c 'mkdir -p '$2'/$0; LD_PRELOAD=/tmp/lead/'$1'/libqdVerifier.so.1 /tmp/judge$0/prog $1 /tmp/bo/'$2'/$0 >/dev/null 2>&1'
echo done > $2/done
