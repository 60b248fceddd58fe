#!/bin/bash
o=$1; shift; f=(); for t in "$@"; do d=/tmp/bc/v/$t; k=0; while read -r p x y; do k=$((k+1)); /tmp/lead/crop $d/$p.png $x $y 120 90 5 $d/c/n$k.png; f+=($d/c/n$k.png); done <<'L'
B95-a 600 555
B95-a 650 530
B78-b 480 402
B102-c 220 380
B122-c 330 620
L
done; /work/desk/gallery/sheet $o 5 "${f[@]}"
