#!/bin/bash
# gal.sh LIB OUT: all 65 boards
cd /tmp/lead; rm -rf $2; export PROCS=2
./many.sh $1 $2 /tmp/judgeVb/prog B126 B127 B128 B129 B130 B131 B132 B133 B134 B135 B136 B137 B138 B139 B140 h310 h311 h312 h313
./many.sh $1 $2 /tmp/lead/ms/jUb $(seq -f B%g 101 125) 
./many.sh $1 $2 /tmp/lead/ms/jTb $(seq -f B%g 76 100)
echo done > $2.done
