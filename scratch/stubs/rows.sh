#!/bin/bash
# rows.sh OUT LIST(lines: file x,y) FOLDER...: 50x50 crops 7 times enlarged side by side, 2 pairs a row
o=$1; l=$2; shift 2; t=$(mktemp -d); n=0
while read f p; do x=${p%,*}; y=${p#*,}; for d in "$@"; do n=$((n+1)); /tmp/lead/crop $d/$f $x $y ${S:-60} ${S:-60} ${Z:-6} $t/$(printf %04d $n).png; done; done < $l
/work/desk/gallery/sheet $o ${COLS:-4} $t/*.png; rm -r $t
