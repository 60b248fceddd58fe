#!/bin/bash
# four.sh OUT FOLDER...: the named places
o=$1; shift; i=0; fs=(); d=$(mktemp -d)
for s in "$@"; do i=$((i+1)); /tmp/ar/zoom.sh $d/z.png ${T:-12} $s "B176 643,238" "B176 696,241" "B172 800,574" "B172 618,643" "B172 874,621" "B172 418,441"; /tmp/lead/crop $d/z.png 0 0 800 4800 1 $d/$i.png; fs+=($d/$i.png); done
/work/desk/gallery/sheet $o $i "${fs[@]}"; rm -r $d
