#!/bin/bash
# see.sh OUT.png LIB VIEW ENV... : one picture per ENV (e.g. "TIMES=2")
ulimit -v 4000000
o=$1; l=$2; v=$3; shift 3; d=$(mktemp -d); fs=(); n=0
j=${v%%@*}; k=${j:1}; p=/tmp/judgeZ/fields
if [ $k -le 100 ]; then p=/tmp/n4/judgeTf.prog; elif [ $k -le 125 ]; then p=/tmp/n4/judgeUf.prog; elif [ $k -le 140 ]; then p=/tmp/n4/judgeVf.prog; elif [ $k -le 155 ]; then p=/tmp/n4/judgeWf.prog; elif [ $k -le 170 ]; then p=/tmp/n4/judgeXf.prog; elif [ $k -le 185 ]; then p=/tmp/judgeY/fields; fi
for e in "$@"; do n=$((n+1)); mkdir $d/$n; env $e timeout 100 env LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 $p "$v" $d/$n >> /tmp/dr4/see.log; fs+=("$(ls $d/$n/*.png | head -1)"); done
/work/desk/gallery/sheet $o ${COLS:-$#} "${fs[@]}"; rm -r $d
