#!/bin/bash
# c.sh OUT COLUMNS W H TIMES FOLDERS "NAME X Y"...: the same places of several folders beside each other
o=$1 n=$2 w=$3 h=$4 t=$5 fs=$6; shift 6; i=0; l=()
for p in "$@"; do set -- $p; for f in $fs; do i=$((i+1)); /tmp/lead/crop $f/$1.png $(($2-w/2)) $(($3-h/2)) $w $h $t /tmp/seats/_$i.png; l+=(/tmp/seats/_$i.png); done; done
/work/desk/gallery/sheet $o $n "${l[@]}"
