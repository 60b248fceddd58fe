#!/usr/bin/env bash
# look.sh FACTOR PER COUNT: places of all jobs drawn with FACTOR since the last call, at most PER of a job, the COUNT strongest, pairs (known nails, FACTOR) in sheet s.png
cd /tmp/screen; f=$1; touch seen.$f; new=$(ls $f | sed 's/-a.png//' | grep -vxFf seen.$f); [ -z "$new" ] && exit
# the last ones may be half written
sleep 0.5
NEAR=${NEAR:-1} /work/desk/screen/me.sh ./places list 60 $2 base $f $new | sort -rn > l.$f.now; cat l.$f.now >> l.$f; echo "$new" >> seen.$f
awk '$1>=150' l.$f.now > more; head -$3 more > l.s; /work/desk/screen/me.sh ./places show s.png 4 ${R:-20} 4 l.s base $f
echo "$(echo "$new" | wc -l) jobs, $(wc -l < more) places"; cat -n l.s | awk '{print $1-1":"$3"@"$4"="$2}' | xargs; wc -l < done.log; date +%T
