#!/bin/bash
cd /tmp/w2; mkdir -p d; export LD_PRELOAD=/tmp/w2/${L:-ways}.lib/libqdVerifier.so.1 OMP_NUM_THREADS=1
for j in 101 102 100; do rm -f t$$.txt; DUMPT=/tmp/w2/t$$.txt jobs/M h$j d >/dev/null; if [ $j = 101 ]; then ./an101 t$$.txt; else ./an t$$.txt $j; fi > d/$j.an; cat d/$j.an | awk -v j=$j '{split($0,a,"shown "); split(a[2],b," "); z=$2; if(z>=5 && z<13.5){n+=$4;s+=$4*b[1]; gsub(/[()]/,"",b[2]); if(b[2]>m)m=b[2]; if(z>=5.5&&z<7){q+=$4*b[1];k+=$4}}} END{printf "h%s mean %.3f most %.1f near the fillet %.3f  ", j, s/n, m, q/k}'; rm t$$.txt; done; echo
