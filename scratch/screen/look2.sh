#!/usr/bin/env bash
# look2.sh PER COUNT: like look.sh for FINER=2 (pairs; NEAR=2)
cd /tmp/screen; f=2; new=$(ls $f | grep -v @ | sed 's/-a.png//' | grep -vxFf seen.$f); [ -z "$new" ] && exit
sleep 0.5; NEAR=2 /work/desk/screen/me.sh ./places list 60 $1 base $f $new | sort -rn > l.$f.now; cat l.$f.now >> l.$f; echo "$new" >> seen.$f
awk '$1>=60' l.$f.now > more; head -$2 more > l.s; /work/desk/screen/me.sh ./places show s.png 5 18 4 l.s base $f
echo "$(echo "$new" | wc -l) jobs, $(wc -l < more) places"; cat -n l.s | awk '{print $1-1":"$3"@"$4"="$2}' | xargs; wc -l < done.log; date +%T
