#!/bin/bash
# places.sh LIB OUTDIR LISTFILE: near views (JOB BAR LENGTH PX PY TIMES [SHARE]) of places in the first view of turned bars
l=$1; o=$2; mkdir -p $o; r=$3
prog(){ case $1 in A*) exit;; *) n=${1#B}; if [ $n -le 100 ]; then echo /tmp/lead/ms/jTb; elif [ $n -le 125 ]; then echo /tmp/lead/ms/jUb; elif [ $n -le 140 ]; then echo /tmp/judgeVb/prog; elif [ $n -le 155 ]; then echo /tmp/judgeWb/prog; else echo /tmp/judgeXb/prog; fi;; esac; }
while read j b len px py t s; do
 v=$(python3 - <<P
import subprocess,math
e=math.hypot($b*2*2**.5,$len)*0.85*${s:-1}
print(subprocess.check_output(['/work/desk/calmer/near','$j','0,0,%g,%g,-50,30'%($len/2,e),'$px','$py','$t'],text=True).strip())
P
)
 echo "$(prog $j) $v ${j}_${px}_$py"
done < $r | xargs -P 2 -L1 sh -c 'd=$(mktemp -d); LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$0" "$1" $d >> /tmp/jogs.log 2>&1; mv $d/*.png '$o'/$2.png; rmdir $d'
