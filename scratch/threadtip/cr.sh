#!/bin/bash
# cr.sh OUT TAG: tips in whole views
o=$1; d=$2; i=0; rm -f $d/z*.png; for j in "B88-a 540 80 130 98" "B102-a 450 260 130 98" "B102-a 670 110 130 98" "B103-a 710 280 130 98" "B103-a 590 150 130 98" "B103-a 350 240 130 98" "B105-a 595 160 130 98" "B109-a 300 370 130 98" "B109-a 360 480 130 98"; do set -- $j; [ -f $d/$1.png ] && /tmp/lead/crop $d/$1.png $2 $3 $4 $5 6 $d/z$((i++)).png; done; /work/desk/gallery/sheet $o 3 $d/z?.png
