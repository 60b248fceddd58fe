#!/bin/bash
# d.sh OLD NEW: what differs
cd /tmp/t2; rm -rf do dn; mkdir do dn; for f in $2/*.png; do b=$(basename $f); cmp -s $f $1/$b || { cp $1/$b do/; cp $f dn/; }; done; ls dn | tr '\n' ' '
SKIP=0 timeout 200 /tmp/cmp/spots2 do dn d-$2.png 60
