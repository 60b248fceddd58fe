#!/bin/bash
# pairs.sh OUT LIST OLD NEW [SIZE TIMES COLS]
o=$1; l=$2; a=$3; b=$4; s=${5:-110}; t=${6:-4}; d=$(mktemp -d); n=0; fs=()
while read f p; do x=${p%,*}; y=${p#*,}; x=$((x-s/2)); y=$((y-s/2)); [ $x -lt 0 ] && x=0; [ $y -lt 0 ] && y=0; for g in $a $b; do n=$((n+1)); q=$d/$(printf %04d $n).png; /tmp/lead/crop $g/$f $x $y $s $s $t $q; fs+=($q); done; done < $l
/work/desk/gallery/sheet $o ${7:-6} "${fs[@]}"; rm -r $d
