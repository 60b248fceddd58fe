#!/bin/bash
# work.sh N: takes "FACTOR JOB" off LIST: pictures into p.FACTOR, calls of Choose into r/FACTOR
cd /tmp/cr2; ulimit -v 6000000
prog(){ m=f; b=fields; [ ${1:0:1} = B ] && m=b && b=boards; k=${1:1}; if [ $k -gt 185 ]; then [ $m = f ] && echo /tmp/judgeZ/fields || echo /tmp/judgeZb/boards; return; fi; if [ $k -gt 170 ]; then echo /tmp/judgeY/$b; return; fi; if [ $k -le 100 ]; then j=T; elif [ $k -le 125 ]; then j=U; elif [ $k -le 140 ]; then j=V; elif [ $k -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
while :; do l=$(flock Q sh -c 'head -1 LIST; sed -i 1d LIST'); [ -z "$l" ] && exit; [ -e stop$1 ] && exit
set -- $l $1; f=$1; j=$2; shift 2; mkdir -p r/$f p/$f; [ -e r/$f/$j ] && continue
rm -f r/$f/.$j; FINER=$f REC=r/$f/.$j LD_PRELOAD=/tmp/lead/cr-rec/libqdVerifier.so.1 $(prog $j) $j p/$f >> work.log 2>&1; mv r/$f/.$j r/$f/$j; done
