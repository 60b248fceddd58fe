# crops.sh OUT DIR...: the places, a row each
c=/tmp/lead/crop; out=$1; shift; f=; rm -rf cc; mkdir cc; n=0
while read j x y; do for d in "$@"; do [ -f $d/$j.png ] || continue; n=$((n+1)); o=cc/$(printf %03d $n).png; $c $d/$j.png $((x-45)) $((y-35)) 90 70 5 $o; f="$f $o"; done; done < ${PL:-pl.txt}
/work/desk/gallery/sheet $out ${COLS:-2} $f
