#!/bin/bash
o=$1; shift; f=(); for t in "$@"; do d=/tmp/bc/v/$t; k=0; while read -r p x y; do k=$((k+1)); /tmp/lead/crop $d/$p.png $x $y 160 120 3 $d/c/t$k.png; f+=($d/c/t$k.png); done <<'L'
B102-a 440 250
B102-a 655 100
B102-c 200 400
B109-a 270 360
B109-a 360 480
L
done; /work/desk/gallery/sheet $o 5 "${f[@]}"
