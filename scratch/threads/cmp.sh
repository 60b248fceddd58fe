#!/bin/bash
# cmp.sh DIR SHEET
cd /tmp/th; rm -rf cmpo cmpn; mkdir cmpo cmpn
for f in $1/*.png; do b=$(basename $f); [ -f /tmp/base/b/$b ] && ! cmp -s $f /tmp/base/b/$b && { ln -sf /tmp/base/b/$b cmpo/$b; ln -sf /tmp/th/$1/$b cmpn/$b; }; done
SKIP=0 timeout 200 /tmp/cmp/spots2 cmpo cmpn $2 ${3:-60}
