#!/usr/bin/env bash
# spots.sh FOLDER OUT.png [JOB...]: the places of this subject, five times as large, in one sheet
d=$1; out=$2; shift 2; t=$(mktemp -d /tmp/fl/XXXX); i=10
while read -r j x y; do
  [ $# -gt 0 ] && ! printf '%s\n' "$@" | grep -qx "$j" && continue
  [ -f "$d/$j-a.png" ] && /tmp/lead/crop "$d/$j-a.png" $((x-45)) $((y-35)) 90 70 5 "$t/$i.png" >/tmp/fl/log 2>&1; i=$((i+1))
done < /work/desk/fieldlines/SPOTS
/work/desk/gallery/sheet "$out" 4 "$t"/*.png; rm -r "$t"
