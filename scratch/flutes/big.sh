#!/bin/bash
# big.sh OUT LIST FOLDER...: 160x100 places 3x enlarged side by side
o=$1; l=$2; shift 2; t=$(mktemp -d); n=0; fs=()
while read f p; do x=${p%,*}; y=${p#*,}; x=$((x>20?x-20:0)); y=$((y>0?y:0)); for d in "$@"; do n=$((n+1)); g=$t/$(printf %04d $n).png; /tmp/lead/crop $d/$f $x $y ${W:-160} ${H:-100} ${T:-4} $g; fs+=($g); done; done < $l
/work/desk/gallery/sheet $o ${COLS:-$#} "${fs[@]}"; rm -r $t
