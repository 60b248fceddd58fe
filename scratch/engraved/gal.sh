#!/usr/bin/env bash
# gal.sh A-PROGRAM C-PROGRAM DIR
export OMP_NUM_THREADS=1; mkdir -p $3
{ for i in $(seq -w 26 50); do echo "$2 n$i $3"; done; for i in $(seq -w 1 27); do echo "$1 k$i $3"; done; for i in 08 09 10 11 12 13 14 03 04; do echo "$1 m$i $3"; done; } | xargs -P ${P:-2} -L1 bash -c '$0 $1 $2 > $2/$1.log 2>&1'
