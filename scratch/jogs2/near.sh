#!/bin/bash
# near.sh OUT PX PY TIMES LIB...  (LIB may be LIB+ for half the nail distance)
o=$1; x=$2; y=$3; t=$4; shift 4; fs=()
j=${JOB:-B127}; e=$(python3 -c "import math;print(math.hypot(${BAR:-18.5}*2*2**.5,${LEN:-78})*0.85*${SHARE:-1})"); h=$(python3 -c "print(${LEN:-78}/2)")
v=$(/work/desk/calmer/near $j 0,0,$h,$e,-50,30 $x $y $t); n=${j:1}
p=/tmp/n4/judgeTb.prog; [ $n -gt 100 ] && p=/tmp/n4/judgeUb.prog; [ $n -gt 125 ] && p=/tmp/n4/judgeVb.prog; [ $n -gt 140 ] && p=/tmp/n4/judgeWb.prog;  [ $n -gt 155 ] && p=/tmp/n4/judgeXb.prog
for l in "$@"; do d=$(mktemp -d); k=${l%+}; f=; [ $k != $l ] && f=2; 
 if [ -n "$f" ]; then FINER=2 LD_PRELOAD=/tmp/lead/$k/libqdVerifier.so.1 $p $v $d >/dev/null 2>&1; else LD_PRELOAD=/tmp/lead/$k/libqdVerifier.so.1 $p $v $d > /dev/null 2>&1; fi
 mv $d/*.png $o-$l.png; fs+=($o-$l.png); done; /work/desk/gallery/sheet $o.png ${#fs[@]} "${fs[@]}"
