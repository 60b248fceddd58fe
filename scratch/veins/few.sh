#!/bin/bash
# few.sh LIB JOB...: these jobs, one process
cd /tmp/veins; l=$1; shift; mkdir -p g-$l; for j; do [ -e g-$l/$j-a.png ] && continue; p=$(awk -v j=$j '$2==j{print $1}' jobs.txt); LD_PRELOAD=/tmp/veins/libs/$l/libqdVerifier.so.1 OMP_NUM_THREADS=1 $p $j g-$l >> g-$l.log 2>&1; done
