#!/bin/bash
# d.sh LIB OUT JOB[@VIEW]...: any of the 250 jobs, first view, four samples per pixel
l=$1; o=$2; shift 2; mkdir -p $o
prog(){ n=${1:1}; n=${n%%@*}; m=b; M=boards; [ ${1:0:1} = A ] && m=f && M=fields
 if [ $n -gt 185 ]; then [ $m = b ] && echo /tmp/judgeZb/boards || echo /tmp/judgeZ/fields; elif [ $n -gt 170 ]; then echo /tmp/judgeY/$M
 elif [ $n -le 100 ]; then echo /tmp/n4/judgeT$m.prog; elif [ $n -le 125 ]; then echo /tmp/n4/judgeU$m.prog; elif [ $n -le 140 ]; then echo /tmp/n4/judgeV$m.prog; elif [ $n -le 155 ]; then echo /tmp/n4/judgeW$m.prog; else echo /tmp/n4/judgeX$m.prog; fi; }
for j in "$@"; do echo "$(prog $j) $j"; done | xargs -P ${PROCS:-2} -L1 sh -c 'LD_PRELOAD='${L:-/tmp/lead}'/'$l'/libqdVerifier.so.1 "$0" "$1" '$o' >> '$o'.log 2>&1'
