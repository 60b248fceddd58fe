#!/bin/bash
# vars.sh OUT.png LISTFILE FOLDER...: the same places (FILE X,Y) from several folders, one row each
o=$1; l=$2; shift 2; t=$(mktemp -d); n=0; fs=()
while read f p; do x=${p%,*}; y=${p#*,}; x=$((x>25?x-25:0)); y=$((y>25?y-25:0)); for d in "$@"; do n=$((n+1)); g=$t/$(printf %04d $n).png; /tmp/lead/crop $d/$f $x $y 70 70 5 $g || /tmp/lead/crop /tmp/base/b/$f $x $y 110 110 2 $g; fs+=($g); done; done < $l
/work/desk/gallery/sheet $o ${COLS:-$#} "${fs[@]}"; rm -r $t
