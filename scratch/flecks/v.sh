#!/bin/bash
# v.sh OUT LISTFILE FOLDER...: 60x60 pixels six times enlarged, 4 columns
o=$1; l=$2; shift 2; t=$(mktemp -d); n=0; fs=(); W=${W:-60}; T=${T:-6}
while read f p; do x=${p%,*}; y=${p#*,}; x=$((x>W/2?x-W/2:0)); y=$((y>W/2?y-W/2:0)); for d in "$@"; do n=$((n+1)); g=$t/$(printf %04d $n).png; /tmp/lead/crop $d/$f $x $y $W $W $T $g; fs+=($g); done; done < $l
/work/desk/gallery/sheet $o ${COLS:-4} "${fs[@]}"; rm -r $t
