#!/bin/bash
# sp.sh OLD NEW OUT [COUNT] : spots that differ
rm -rf d1 d2; mkdir d1 d2
for f in $2/*.png; do b=$(basename $f); [ -f $1/$b ] && ! cmp -s $f $1/$b && { ln -s $(realpath $1/$b) d1/$b; ln -s $(realpath $f) d2/$b; }; done
echo "$(ls $2 | wc -l) new, $(ls d1 | wc -l) differ"
SKIP=${SKIP:-0} /tmp/cmp/spots2 d1 d2 $3 ${4:-40} $5
