#!/bin/bash
# cmp.sh NEW OLD: which pictures differ
for d in $1/*/; do j=$(basename $d); for f in $d*.png; do [ -e $2/$j/$(basename $f) ] && { cmp -s $f $2/$j/$(basename $f) || echo $j/$(basename $f .png); }; done; done
