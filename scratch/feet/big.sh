#!/bin/bash
# big.sh OUT LIST A B [W TIMES]: places from two folders, W wide, enlarged, 2 pairs a row
o=$1; l=$2; a=$3; b=$4; w=${5:-44}; z=${6:-8}; t=$(mktemp -d); n=0; fs=()
while read f p; do x=${p%,*}; y=${p#*,}; x=$((x-w/2)); y=$((y-w/2)); x=$((x<0?0:x)); y=$((y<0?0:y)); for d in $a $b; do n=$((n+1)); g=$t/$(printf %04d $n).png; /tmp/lead/crop $d/$f $x $y $w $w $z $g; fs+=($g); done; done < $l
/work/desk/gallery/sheet $o 4 "${fs[@]}"; rm -r $t
