#!/usr/bin/env bash
# places.sh FOLDER OUT.png: the places of this subject, five times as large, in one sheet
d=$1; out=$2; t=$(mktemp -d /tmp/fpXXXX); i=10
while read -r j x y; do
  [ -f "$d/$j-a.png" ] && /tmp/lead/crop "$d/$j-a.png" $((x-60)) $((y-45)) 120 90 5 "$t/$i.png" >/dev/null; i=$((i+1))
done <<X
A135 868 291
A135 365 490
A98 600 390
A98 640 600
A91 374 308
A91 754 259
A85 1011 443
A118 828 310
X
/work/desk/gallery/sheet "$out" 3 "$t"/*.png; rm -r "$t"
