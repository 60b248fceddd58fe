#!/usr/bin/env bash
# all.sh NEW OLD: draws all jobs with a library, lists triangles and which pictures differ from the other's
cd /work/desk/engrave; ./draw $1 f g e q u x s m r t n > /tmp/en/log.$1
for n in $2 $1; do awk '{for(i=1;i<=NF;i++){if($i=="triangles:") t=$(i-1)} print $1,t}' /tmp/en/log.$n > /tmp/en/tri.$n; done
paste /tmp/en/tri.$2 /tmp/en/tri.$1 | awk '{d=$4-$2; a+=$2; s+=d; if(d*d>400*400) printf "%s %+d, ", $1, d} END{print "all " a " " s}'
/tmp/en/differ /tmp/en/p.$2 /tmp/en/p.$1
