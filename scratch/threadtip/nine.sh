#!/bin/bash
# nine.sh LIB OUT SWITCH...: all tips near
lib=$1; o=$2; shift 2; rm -rf nn; JOBS="jUb:B109@-19,8,13.5,6,-50,40 jUb:B105@3,-7,91.5,6,-50,40 jUb:B103@28,50,28.5,6,-50,30 jUb:B103@50,14,28.5,6,-50,30 jUb:B103@50,86,28.5,6,-50,30 jUb:B102@-12.5,3,53,6,-50,50 jUb:B102@7,10,53,8,-50,50 jTb:h256@-3.4,0.6,15.8,2.4,-50,30 jUb:h280@15,8.5,11.2,4,-50,30" ./go.sh $lib nn KS=0.98 TW=2 TM=0.1 "$@"; /work/desk/gallery/sheet $o 3 nn/*.png
