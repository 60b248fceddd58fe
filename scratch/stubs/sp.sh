#!/bin/bash
# sp.sh OLD NEW OUT FROM COUNT: places that differ, old | new, large
SKIP=0 /tmp/cmp/spots2 $1 $2 /tmp/stubs/sp.tmp.png 2000 | tail -n +2 | awk '{print $2,$3}' > /tmp/stubs/sp.all
sed -n "$4,$(($4+$5-1))p" /tmp/stubs/sp.all > /tmp/stubs/sp.l; wc -l < /tmp/stubs/sp.all; S=80 Z=5 COLS=${COLS:-4} /tmp/stubs/rows.sh $3 /tmp/stubs/sp.l $1 $2
