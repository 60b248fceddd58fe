#!/bin/bash
# p.sh OUT NEW JOB:X,Y...: old | new crops, 90 px, 5 times
o=$1; n=$2; shift 2; t=$(mktemp -d); i=0; fs=()
for s in "$@"; do f=${s%:*}; p=${s#*:}; x=${p%,*}; y=${p#*,}; for d in ${OLD:-/tmp/t6/o} $n; do i=$((i+1)); g=$t/$(printf %03d $i).png; /tmp/lead/crop $d/$f.png $x $y 90 90 5 $g; fs+=($g); done; done
/work/desk/gallery/sheet $o 6 "${fs[@]}"; rm -r $t
