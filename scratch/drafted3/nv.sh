#!/bin/bash
# nv.sh OUT.png JOB SX,SY,SZ PX PY TIMES LIB...: a pixel of the first view near, with several libraries
o=$1; j=$2; s=$3; px=$4; py=$5; t=$6; shift 6; d=$(mktemp -d); fs=()
c=$(python3 -c "
import math;x,y,z=map(float,'$s'.split(','));print(f'{x/2},{y/2},{z/2},{0.85*math.sqrt(x*x+y*y+z*z)},-50,30')")
v=$(/work/desk/calmer/near $j $c $px $py $t); n=${j:1}
case $j in D*) p=/tmp/dft/prog/fields;; *) if [ $n -gt 185 ]; then p=/tmp/judgeZ/fields; elif [ $n -gt 170 ]; then p=/tmp/judgeY/fields; elif [ $n -le 100 ]; then p=/tmp/n4/judgeTf.prog; elif [ $n -le 125 ]; then p=/tmp/n4/judgeUf.prog; elif [ $n -le 140 ]; then p=/tmp/n4/judgeVf.prog; elif [ $n -le 155 ]; then p=/tmp/n4/judgeWf.prog; else p=/tmp/n4/judgeXf.prog; fi;; esac
for l in "$@"; do mkdir $d/$l; f=${l##*+}; [ "$f" = "$l" ] && f=1; FINER=$f LD_PRELOAD=/tmp/lead/${l%+*}/libqdVerifier.so.1 $p $v $d/$l > /dev/null; fs+=($d/$l/*.png); done
/work/desk/gallery/sheet $o ${COLS:-$#} "${fs[@]}"; rm -r $d; echo $v
