#!/bin/bash
# vein.sh LIB: three half angles, two turns, side by side
cd /tmp/veins; mkdir -p t-$1
for t in 0 0.5236; do for j in v30 v45 v15; do TURN=$t LD_PRELOAD=libs/$1/libqdVerifier.so.1 OMP_NUM_THREADS=1 ./trial $j@18,21,12,40,0,0 t-$1 >/dev/null; mv "t-$1/$j@18,21,12,40,0,0.png" t-$1/$j-$t.png; done; done
cd t-$1; /tmp/judgePb/crops vein.png 2 1 850 948 v30-0.png 208 0 v30-0.5236.png 208 0 v45-0.png 208 0 v45-0.5236.png 208 0
/tmp/judgePb/crops vein15.png 2 1 850 948 v15-0.png 208 0 v15-0.5236.png 208 0
