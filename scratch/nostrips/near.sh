#!/bin/bash
# near.sh OUT LIST FOLDER...: 30x30 pixels, eight times
o=$1; l=$2; shift 2; t=$(mktemp -d); n=0; fs=()
while read f p c; do x=${p%,*}; y=${p#*,}; x=$((x-15)); y=$((y-15)); x=$((x<0?0:x>1230?1230:x)); y=$((y<0?0:y>910?910:y)); for d in "$@"; do n=$((n+1)); g=$t/$(printf %04d $n).png; /tmp/lead/crop $d/$f $x $y 30 30 8 $g; fs+=($g); done; done < $l
/work/desk/gallery/sheet $o ${COLS:-$#} "${fs[@]}"; rm -r $t
