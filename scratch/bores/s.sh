#!/bin/bash
# s.sh LIB TAG: tips of all jobs -> /tmp/bo/TAG.png
cd /tmp/lead; d=/tmp/bo/s-$2; rm -rf $d
PROCS=2 ./many.sh $1 $d /tmp/judgeVb/prog B136@5.1,4.55,166.9,4,-50,40 h310@2.67,5.6,15.7,3.5,-50,200 h310@-1.3,6.5,15.5,3.5,-50,200 h312@12.5,2.2,9,4,-50,180 h311@15.7,4.4,10,5,-50,180
PROCS=2 ./many.sh $1 $d /tmp/lead/ms/jUb B109@-19,8,13.5,6,-50,40 B105@3,-7,91.5,6,-50,40 B102@-12.5,3,53,6,-50,50 B102@7,10,53,8,-50,50 h280@15,8.5,11.2,4,-50,30 
PROCS=2 ./many.sh $1 $d /tmp/lead/ms/jTb h256@-3.4,0.6,15.8,2.4,-50,30
cd $d; /work/desk/gallery/sheet ../$2.png 3 *.png
