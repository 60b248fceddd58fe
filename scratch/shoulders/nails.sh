#!/bin/bash
# nails.sh PROGRAM OUT VIEW: one view with ever coarser nails
for n in ${N:-0.12 0.14 0.16 0.18 0.2 0.21 0.23 0.25 0.27 0.3 0.33 0.36}; do mkdir -p $2.d/$n; NAILS=$n $1 "$3" $2.d/$n >/dev/null; f+=("$2.d/$n/$3.png"); done
/work/desk/gallery/sheet $2 4 "${f[@]}"
