#!/bin/bash
# crops.sh OUT.png LIST FOLDER... : 40x40 windows 6 times around each
o=$1; l=$2; shift 2; t=$(mktemp -d); n=0; fs=()
while read f p r; do x=${p%,*}; y=${p#*,}; x=$((x>20?x-20:0)); y=$((y>20?y-20:0)); for d in "$@"; do n=$((n+1)); g=$t/$(printf %04d $n).png; /tmp/lead/crop $d/$f $x $y 40 40 ${Z:-5} $g; fs+=($g); done; done < $l
/work/desk/gallery/sheet $o ${COLS:-$#} "${fs[@]}"; rm -r $t
