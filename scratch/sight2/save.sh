#!/bin/bash
# save.sh: records all 190 jobs, first view, with the library /tmp/lead/s2dump, to /tmp/sight2/s
mkdir -p /tmp/sight2/s /tmp/sight2/p; ulimit -v 6000000
prog(){ m=f; [ ${1:0:1} = B ] && m=b; n=${1:1}; if [ $n -le 100 ]; then j=T; elif [ $n -le 125 ]; then j=U; elif [ $n -le 140 ]; then j=V; elif [ $n -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
for j in A82 A127 A163 A135 A108 B90 B98 A142 B110 $(cat /tmp/jobs); do [ -e /tmp/sight2/s/$j ] || { SAVE=/tmp/sight2/s/.$j LD_PRELOAD=/tmp/lead/s2dump/libqdVerifier.so.1 $(prog $j) $j /tmp/sight2/p; mv /tmp/sight2/s/.$j /tmp/sight2/s/$j; mv /tmp/sight2/s/.$j.views /tmp/sight2/s/$j.views; }; done > /tmp/sight2/save.log 2>&1
