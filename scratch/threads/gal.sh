#!/bin/bash
# gal.sh LIB OUT: all boards
cd /tmp/lead; export PROCS=2
./many.sh $1 $2 /tmp/judgeVb/prog $(seq -f B%g 126 140) h310 h311 h312 h313
./many.sh $1 $2 /tmp/lead/ms/jUb $(seq -f B%g 101 125)
./many.sh $1 $2 /tmp/lead/ms/jTb $(seq -f B%g 76 100) h252 h253 h254 h255 h256 h257 h258 h259
