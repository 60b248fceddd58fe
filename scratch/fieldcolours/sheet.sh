#!/usr/bin/env bash
# SPOTS=FILE COLS=5 sheet.sh OUT.png FOLDER...: the places of spots.txt (JOB X Y [VIEW]); below each other the folders' versions
cd /tmp/fieldcolours; out=$1; shift; ds=("$@"); f=(); t=$(mktemp -d c.XXXX); n=${COLS:-5}; ok=()
while read j x y v; do a=1; for d in "$@"; do [ -f $d/$j-${v:-a}.png ] || a=0; done; [ $a = 1 ] && ok+=("$j $x $y ${v:-a}"); done < ${SPOTS:-spots.txt}
while ((${#ok[@]} % n)); do ok+=("${ok[-1]}"); done
for ((k=0; k<${#ok[@]}; k+=n)); do for d in "${ds[@]}"; do for ((i=k; i<k+n; ++i)); do set -- ${ok[i]}; o=$t/$(echo $d|tr / _)_$i.png; /tmp/lead/crop $d/$1-$4.png $(($2-30)) $(($3-25)) 60 50 ${T:-5} $o; f+=($o); done; done; echo "${ok[@]:k:n}"; done
/work/desk/gallery/sheet $out $n "${f[@]}"; rm -r $t
