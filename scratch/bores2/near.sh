#!/bin/bash
# near.sh LIB TAG: four of the twelve rims near, and h313 from inside
cd /tmp/lead; d=/tmp/bo2/n-$2; rm -rf $d
PROCS=2 ./many.sh $1 $d /tmp/bo2/jvp t1@5,11,11,7,0,0 t1@8,28,11,7,0,0 t1@19,28,11,7,0,0 t1@28,26,11,7,0,0 
PROCS=2 ./many.sh $1 $d /tmp/judgeVb/prog h313@18,16,9,10,-30,30 h313@14,9,9,12,-10,60
cd $d; /work/desk/gallery/sheet ../$2.png ${COLS:-2} *.png
