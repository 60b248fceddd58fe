# crops.sh DIR...: the places, a row each
c=/tmp/lead/crop; f=; cd /tmp/tt2; rm -rf cc; mkdir cc
for d in "$@"; do i=0; while read j x y; do i=$((i+1)); o=cc/$d-$i.png; $c $d/$j.png $x $y 100 75 5 $o; f="$f $o"; done <<P
B126-a 632 80
B126-b 500 180
B127-a 490 620
B133-a 473 125
B133-b 660 260
B136-a 596 55
B137-a 756 362
B137-a 859 455
B137-a 650 238
P
done
/work/desk/gallery/sheet /tmp/tt2/crops.png 9 $f
