#!/bin/bash
# many.sh LIB JOB...: first views of jobs A.. and D.. with /tmp/lead/LIB into /tmp/dft/LIB
l=$1; shift; z=(); o=(); d=()
for j in "$@"; do n=${j:1:3}; n=${n%%@*}; case $j in D*) d+=($j);; *) if [ $n -gt 185 ]; then z+=($j); else o+=($j); fi;; esac; done
[ ${#d[@]} -gt 0 ] && /tmp/dft/v.sh $l "${d[@]}" > /tmp/dft/$l.log
[ ${#z[@]} -gt 0 ] && PROCS=2 /work/desk/judgeZf/draw.sh $l /tmp/dft/$l "${z[@]}"
[ ${#o[@]} -gt 0 ] && PROCS=2 /tmp/n4/draw.sh $l /tmp/dft/$l "${o[@]}"
