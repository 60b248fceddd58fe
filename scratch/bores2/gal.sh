#!/bin/bash
# gal.sh LIB OUT: all boards of judgeTb to judgeWb
cd /tmp/lead; rm -rf $2 $2.done; export PROCS=2
./many.sh $1 $2 /tmp/lead/ms/jUb $(seq -f B%g 101 125) h280
./many.sh $1 $2 /tmp/judgeVb/prog $(seq -f B%g 126 140) h310 h311 h312 h313
./many.sh $1 $2 /tmp/judgeWb/prog $(seq -f B%g 141 155) h314 h315
./many.sh $1 $2 /tmp/lead/ms/jTb $(seq -f B%g 76 100) h25
touch $2.done
