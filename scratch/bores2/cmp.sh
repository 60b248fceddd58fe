#!/bin/bash
# cmp.sh DIR SHEET [SPOTS]: which pictures differ from main's at 15:28, and where
cd /tmp/bo2; rm -rf cmpo cmpn; mkdir cmpo cmpn
for f in $1/*.png; do b=$(basename $f); [ -f /tmp/base2/b/$b ] && ! cmp -s $f /tmp/base2/b/$b && { ln -sf /tmp/base2/b/$b cmpo/$b; ln -sf $(realpath $f) cmpn/$b; }; done
ls cmpn | tr '\n' ' '
SKIP=0 timeout 200 /tmp/cmp/spots2 cmpo cmpn $2 ${3:-60}
