#!/bin/bash
# strip.sh LIB JOB: lands of several widths under each other
cd /tmp/veins; mkdir -p t-$1; a=()
for l in 0.02 0.05 0.08 0.1 0.12 0.14 0.17 0.2; do LAND=$l LD_PRELOAD=libs/$1/libqdVerifier.so.1 OMP_NUM_THREADS=1 ./trial $2@13,8,8,16,0,0 t-$1 >/dev/null; mv "t-$1/$2@13,8,8,16,0,0.png" t-$1/$l.png; a+=(t-$1/$l.png 0 400); done
/tmp/judgePb/crops t-$1/$2.png 1 1 1264 90 ${a[@]}
