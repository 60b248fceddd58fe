#!/bin/bash
# pictures that both have, and that differ -> /tmp/uplines/d1 d2; spots
cd /tmp/uplines; rm -rf d1 d2; mkdir d1 d2
for f in pfin/*.png; do b=$(basename $f); [ -f pold/$b ] && ! cmp -s $f pold/$b && { ln -s ../pold/$b d1/$b; ln -s ../pfin/$b d2/$b; }; done
echo "$(ls pfin | wc -l) new, $(ls d1 | wc -l) differ"
/tmp/cmp/spots2 d1 d2 spots.png ${1:-60} ${2:-12}
