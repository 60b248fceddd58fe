#!/bin/bash
# spot.sh OUT COLS OLD NEW "FILE X Y"...: places (left top corner like spots2 names) 120 wide, 5 times, old left, new right
out=$1; cols=$2; o=$3; n=$4; shift 4; l=(); i=0
for s in "$@"; do set -- $s; i=$((i+1)); for d in $o $n; do /tmp/lead/crop $d/$1 $(($2-60)) $(($3-60)) 120 120 4 /tmp/ur/sp_$$_${i}_$(basename $d).png; l+=(/tmp/ur/sp_$$_${i}_$(basename $d).png); done; done
/work/desk/gallery/sheet $out $cols ${l[@]}; rm -f ${l[@]}
