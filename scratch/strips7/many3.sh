#!/bin/bash
# many3.sh LIB OUT LINES...: R161 with "corner rough grid"
l=$1; o=$2; shift 2; rm -rf $o; mkdir -p $o/x
for i in "$@"; do set -- $i; CORNER=$1 ROUGH=$2 GRID=$3 ./run.sh $l R161@75,75,12,110,-60,30 $o/x >/dev/null; mv $o/x/*.png $o/${1}_${2}_$3.png; done
/work/desk/gallery/sheet $o.png 3 $o/*.png; ls $o
