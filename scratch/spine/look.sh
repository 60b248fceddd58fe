#!/bin/bash
# look.sh OUT FROM TO FOLDERS...: spots FROM..TO of spots.txt enlarged
o=$1; a=$2; b=$3; shift 3
awk -v a=$a -v b=$b '$1 ~ /^[0-9]+$/ && $2 ~ /png/ && $1>=a && $1<=b {split($3,p,","); print $2, p[1]+20 "," p[2]+20}' ${LIST:-spots.txt} > l$$.txt
HW=${HW:-26} HH=${HH:-26} Z=${Z:-6} COLS=${COLS:-6} bash /work/desk/folds/near.sh $o l$$.txt "$@"; cat l$$.txt | paste -sd' '; rm l$$.txt
