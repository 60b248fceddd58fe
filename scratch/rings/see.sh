# see.sh OUT KJOB@VIEW MODES...
cd /tmp/ringsrun; out=$1; x=$2; shift 2; j=${x#?}; fs=
for m in "$@"; do mkdir -p v/$j$m; rm -f v/$j$m/*; MODE=$m LD_PRELOAD=/tmp/ringsrun/modes/libqdVerifier.so.1 /tmp/cmp/new${x%$j} $j v/$j$m >/dev/null 2>&1; fs="$fs $(ls v/$j$m/*.png | head -1)"; done
/work/desk/gallery/sheet $out $# $fs
