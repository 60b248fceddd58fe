#!/bin/bash
# all250.sh LIB OUT [JOB...]: first views of all 250 jobs (or these), four samples per pixel
l=$1; o=$2; shift 2; js="$*"; [ -n "$js" ] || js=$(cat /tmp/jobs250)
p=${PROCS:-4}; a=(); f=(); b=()
for j in $js; do n=${j:1}; if [ $n -le 185 ]; then a+=($j); elif [ ${j:0:1} = A ]; then f+=($j); else b+=($j); fi; done
[ ${#b[@]} -gt 0 ] && PROCS=$p /work/desk/judgeZb/draw.sh $l $o ${b[@]}
[ ${#f[@]} -gt 0 ] && PROCS=$p BIN=/tmp/judgeZ /work/desk/judgeZf/draw.sh $l $o ${f[@]}
[ ${#a[@]} -gt 0 ] && PROCS=$p /tmp/n4/draw.sh $l $o ${a[@]}
ls $o | wc -l
