#!/bin/bash
# cmp.sh A B: sheets S/JOB.png with folders A and B of pr.sh beside each other
cd /tmp/roundings; mkdir -p S; for j in h283 p5 p10; do l=(); for n in 0.2 0.28 0.35 0.45; do l+=($1/$j-$n.png $2/$j-$n.png); done; /work/desk/gallery/sheet S/$j.png 2 "${l[@]}"; done
