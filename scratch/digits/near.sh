#!/bin/bash
# near.sh OUT.png LIST HALF TIMES FOLDER...: as vars5.sh, with the size to choose
o=$1; l=$2; h=$3; m=$4; shift 4; t=$(mktemp -d); n=0; fs=()
while read f p; do x=${p%,*}; y=${p#*,}; x=$((x>h?x-h:0)); y=$((y>h?y-h:0)); for d in "$@"; do n=$((n+1)); g=$t/$(printf %04d $n).png; /tmp/lead/crop $d/$f $x $y $((2*h)) $((2*h)) $m $g; fs+=($g); done; done < $l
/work/desk/gallery/sheet $o ${COLS:-8} "${fs[@]}"; rm -r $t
