#!/bin/bash
# run.sh PROG OUT: all recorded jobs of /tmp/sight2/s, first view, skipping pictures that exist
mkdir -p $2; l=(); for f in /tmp/sight2/s/*.views; do f=${f%.views}; [ -e $2/${f##*/}-a.png ] || l+=($f); done
[ ${#l[@]} = 0 ] || LP_NUM_THREADS=${T:-2} $1 $2 a "${l[@]}"
