#!/bin/bash
# near.sh OUT LIST FOLDER...: windows of 40x30 around each place, 8 times, one row a place
o=$1; l=$2; shift 2; t=$(mktemp -d); n=0; fs=()
while read f p; do x=${p%,*}; y=${p#*,}; x=$((x>${HW:-20}?x-${HW:-20}:0)); y=$((y>${HH:-15}?y-${HH:-15}:0)); for d in "$@"; do n=$((n+1)); g=$t/$(printf %04d $n).png; /tmp/lead/crop $d/$f $x $y $((2*${HW:-20})) $((2*${HH:-15})) ${Z:-10} $g; fs+=($g); done; done < $l
/work/desk/gallery/sheet $o ${COLS:-$#} "${fs[@]}"; rm -r $t
