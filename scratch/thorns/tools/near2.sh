#!/bin/bash
# near2.sh FINER TIMES OLD NEW "JOB X,Y"...: both libraries at once
cd /tmp/thorns; f=$1; t=$2; o=$3; n=$4; shift 4; fs=(); rm -rf nn; mkdir -p nn/o nn/n; vs=()
for p in "$@"; do set -- $p; v=$(python3 /work/desk/screen/nv.py $1 ${2%,*} ${2#*,} $t | awk '{print $1}'); vs+=("$v"); fs+=("nn/o/$v.png" "nn/n/$v.png"); done
FINER=$f PROCS=1 ./d.sh $o nn/o "${vs[@]}" & FINER=$f PROCS=1 ./d.sh $n nn/n "${vs[@]}"; wait
/work/desk/gallery/sheet near.png 4 "${fs[@]}"
