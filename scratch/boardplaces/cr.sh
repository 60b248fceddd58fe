#!/bin/bash
# cr.sh OUT COLS SIZE PIC:X,Y...  crops SIZE x SIZE px centred at X,Y, blown up to 420 px
out=$1; cols=$2; s=$3; shift 3; t=$((420/s)); i=0; f=()
for a in "$@"; do p=${a%:*}; xy=${a##*:}; x=${xy%,*}; y=${xy#*,}; i=$((i+1)); n=/tmp/bp/crx.$$.$i.png
/tmp/lead/crop $p $((x-s/2)) $((y-s/2)) $s $s $t $n; f+=($n); done
/work/desk/gallery/sheet $out $cols "${f[@]}"; rm -f "${f[@]}"
