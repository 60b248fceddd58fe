#!/usr/bin/env bash
# zoom.sh NEWDIR OUT "NAME X Y"...: base left, new right, four times as large
cd /tmp/drafted; n=$1; o=$2; shift 2; f=; i=0
for s in "$@"; do set -- $s; i=$((i+1)); /tmp/lead/crop base/$1.png $2 $3 150 110 4 z$i-o.png; /tmp/lead/crop $n/$1.png $2 $3 150 110 4 z$i-n.png; f="$f z$i-o.png z$i-n.png"; done
/work/desk/gallery/sheet $o 2 $f
