# cmp.sh OUT N FOLDER: places that differ from base14
rm -rf /tmp/d2/bo; mkdir /tmp/d2/bo; for f in $3/*.png; do b=$(basename $f); [ -e /tmp/base14/b/$b ] && cp /tmp/base14/b/$b /tmp/d2/bo/; done
SKIP=0 /tmp/cmp/spots2 /tmp/d2/bo $3 $1 $2
