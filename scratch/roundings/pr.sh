#!/bin/bash
# pr.sh LIB OUT: h283, p5, p10 with several nails
cd /tmp/lead; o=/tmp/roundings/$2; rm -rf $o $o.*; mkdir -p $o
for n in 0.2 0.28 0.35 0.45; do mkdir -p $o.$n; NAILS=$n PROCS=2 ./many.sh $1 $o.$n /tmp/lead/ms/jUb h283@8,8,6,12,-50,30 p5@32,12,8,30,-50,30 p10@24,14,8,28,-50,30; for f in $o.$n/*.png; do b=$(basename $f .png); mv $f $o/${b%%@*}-$n.png; done; done
