#!/bin/bash
# run.sh LIB JOB x,y,z,r
n=${2:1}; if [ $n -gt 170 ]; then b=/tmp/judgeY/boards; else if [ $n -le 100 ]; then j=T; elif [ $n -le 125 ]; then j=U; elif [ $n -le 140 ]; then j=V; elif [ $n -le 155 ]; then j=W; else j=X; fi; b=/tmp/n4/judge${j}b.prog; fi
TDBG=$3 LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1 $b $2 /tmp/ar/junk 2>&1
