#!/usr/bin/env bash
# look3.sh PER COUNT: like look.sh for 1.05, three columns (known, 0.96, 1.05)
cd /tmp/screen; f=1.05; touch seen.$f; new=$(ls $f | sed 's/-a.png//' | grep -vxFf seen.$f); [ -z "$new" ] && exit
sleep 0.5
/work/desk/screen/me.sh ./places list 60 $1 base $f $new | sort -rn > l.$f.now; cat l.$f.now >> l.$f; echo "$new" >> seen.$f
awk '$1>=150' l.$f.now > more; head -$2 more > l.s; /work/desk/screen/me.sh ./places show s.png ${C:-3} 20 4 l.s base 0.96 $f
echo "$(echo "$new" | wc -l) jobs, $(wc -l < more) places"; cat -n l.s | awk '{print $1-1":"$3"@"$4"="$2}' | xargs; wc -l < done.log; date +%T
