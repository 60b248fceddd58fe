#!/bin/bash
# go.sh LIB TAG ENV...: the near views
lib=/tmp/lead/$1/libqdVerifier.so.1; t=$2; shift 2
d=/tmp/runout_o/$t; mkdir -p $d; export "$@" X=1; ulimit -v 6000000
printf '%s\n' "Ub B102" "Ub B103" "Ub B109" "Tb B88" "Ub B105" | xargs -P 2 -L1 sh -c 'LD_PRELOAD='$lib' /tmp/judge$0/prog $1 '$d' >> '$d'.log 2>&1'
i=0
for j in "B102-a 420 150 130 90" "B103-a 350 250 130 90" "B109-a 260 340 130 90" "B88-a 540 100 130 90" "B105-a 600 150 130 90" "B109-a 365 520 130 90" "B102-a 670 120 130 90"  "B103-a 840 430 130 90"; do set -- $j; /tmp/lead/crop $d/$1.png $2 $3 $4 $5 4 $d/z$((i++)).png; done
/work/desk/gallery/sheet /tmp/runout_o/$t.png 2 $d/z*.png
