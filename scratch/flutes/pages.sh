#!/bin/bash
# pages.sh OLD NEW PREFIX : pages of 20 pairs
mkdir -p /tmp/fl
SKIP=0 /tmp/cmp/spots2 $1 $2 /tmp/fl/$3.png 200 | awk '/png/{print $2, $3}' | sort > /tmp/fl/$3.l
rm -f /tmp/fl/$3.l.*; split -l 20 -d /tmp/fl/$3.l /tmp/fl/$3.l.
for q in /tmp/fl/$3.l.*; do W=100 H=80 T=4 COLS=4 /work/desk/flutes/big.sh /tmp/fl/$3-${q##*.}.png $q $1 $2; done; ls /tmp/fl/$3-*.png
