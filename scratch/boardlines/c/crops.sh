#!/bin/bash
# crops.sh FOLDER OUT: sheets of all places of the brief
d=$1; o=$2; mkdir -p $o; here=$(dirname "$(readlink -f "$0")")
while read j x y r; do f=$d/$j-a.png; /tmp/lead/crop $f $((x-25)) $((y-25)) 50 50 8 $o/$j-$x.png; done < $here/crops.txt
cd $o; set -- $(awk '{print $1"-"$2".png"}' $here/crops.txt)
/work/desk/gallery/sheet s1.png 4 ${@:1:12}; /work/desk/gallery/sheet s2.png 4 ${@:13:12}
