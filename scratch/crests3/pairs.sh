#!/bin/bash
# pairs.sh OUT NEWDIR "PIC X Y" ... : old | new, 3 times as large
cd /tmp/c3; o=$1; n=$2; shift 2; a=()
for s in "$@"; do set -- $s; b=basef/$1.png; a+=($b $2 $3 $n/$1.png $2 $3); done
/tmp/judgeWf/near $o 4 ${T:-3} ${S:-130} ${S:-130} "${a[@]}"
