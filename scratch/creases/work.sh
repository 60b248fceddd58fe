#!/bin/bash
# takes jobs off LIST: pictures of main into base, calls of Choose into r2
cd /tmp/cr; ulimit -v 6000000
prog(){ m=f; [ ${1:0:1} = B ] && m=b; k=${1:1}; if [ $k -gt 170 ]; then [ $m = f ] && echo /tmp/judgeY/fields || echo /tmp/judgeY/boards; return; fi; if [ $k -le 100 ]; then j=T; elif [ $k -le 125 ]; then j=U; elif [ $k -le 140 ]; then j=V; elif [ $k -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
while :; do j=$(flock Q sh -c 'head -1 LIST; sed -i 1d LIST'); [ -z "$j" ] && exit; [ -e stop$1 ] && exit
rm -f r2/.$j; REC=r2/.$j LD_PRELOAD=/tmp/lead/cr-rec/libqdVerifier.so.1 $(prog $j) $j base >> work.log 2>&1; mv r2/.$j r2/$j; done
