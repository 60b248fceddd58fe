# cmpb.sh FOLDER OUT N: places that differ from base, only pictures present in both
rm -rf /tmp/d3/bo; mkdir /tmp/d3/bo; for f in $1/*.png; do b=$(basename $f); [ -e /tmp/d3/base/b/$b ] && ln /tmp/d3/base/b/$b /tmp/d3/bo/; done
SKIP=0 /tmp/cmp/spots2 /tmp/d3/bo $1 $2 $3
