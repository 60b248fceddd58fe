#!/bin/bash
# two.sh "PROGS" OUT.png VIEWS: one column a program
b=($1); o=$2; shift 2; d=$(mktemp -d /tmp/threads.XXXX); W=""
for i in ${!b[@]}; do mkdir $d/$i; ${b[$i]} "$@" $d/$i >/dev/null & done; wait
for v in "$@"; do for i in ${!b[@]}; do W="$W $d/$i/$v.png"; done; done
/work/desk/gallery/sheet $o ${COLS:-4} $W; rm -r $d
