#!/bin/bash
# near.sh LIB OUT: R161 near with several notches
mkdir -p $2; rm -f $2/*.png
for c in "0.3 0.22" "0.5 0.1" "0.8 0.05" "0.8 0.02" "0.65 0.06" "0.5 0.3"; do set -- $1 $2 $c; mkdir -p $2/x; CORNER=$3 ROUGH=$4 /tmp/strips7/run.sh $1 R161@97,92,12,22,-45,35 $2/x >/dev/null; mv $2/x/*.png $2/$3_$4.png; done
/work/desk/gallery/sheet $2.png 2 $2/*.png
