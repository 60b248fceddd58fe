#!/bin/bash
# records all 220 jobs, first view: surfaces in /tmp/dents/s, calls of Choose in /tmp/dents/r
prog(){ m=f; [ ${1:0:1} = B ] && m=b; n=${1:1}; if [ $n -gt 170 ]; then [ $m = f ] && echo /tmp/judgeY/fields || echo /tmp/judgeY/boards; return; fi; if [ $n -le 100 ]; then j=T; elif [ $n -le 125 ]; then j=U; elif [ $n -le 140 ]; then j=V; elif [ $n -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
one(){ [ -e /tmp/dents/s/$1 ] && return; rm -f /tmp/dents/r/.$1; REC=/tmp/dents/r/.$1 SAVE=/tmp/dents/s/.$1 LD_PRELOAD=/tmp/lead/de-rec/libqdVerifier.so.1 $(prog $1) $1 /tmp/dents/p; mv /tmp/dents/r/.$1 /tmp/dents/r/$1; mv /tmp/dents/s/.$1.views /tmp/dents/s/$1.views;  mv /tmp/dents/s/.$1 /tmp/dents/s/$1; }
ulimit -v 6000000
for j in "$@"; do one $j; done
