#!/bin/bash
# near2.sh OUT SAVEDNAME "JOB PX PY TIMES" LIB...
o=$1; set -- "$2" "${@:3}"; IFS=' ' read j x y t <<< "$1"; shift; v=$(python3 /tmp/rims3/zoomv.py /tmp/sight2/s/$j.views $j $x $y $t); fs=()
for l in "$@"; do k=${l%+}; d=$(mktemp -d); if [ $k != $l ]; then FINER=2 /tmp/rims3/nv.sh $k $d $v; else /tmp/rims3/nv.sh $k $d $v; fi; mv $d/*.png $o-$l.png; rm -r $d $d.log; fs+=($o-$l.png); done
/work/desk/gallery/sheet $o.png ${#fs[@]} "${fs[@]}"
