#!/usr/bin/env bash
# boards.sh LIBNAME OUT: all 65 board jobs with /tmp/lead/LIBNAME, two at a time
cd /tmp/lead; export PROCS=2
./many.sh $1 $2 /tmp/lead/ms/jTb $(seq -f B%g 76 100); ./many.sh $1 $2 /tmp/lead/ms/jUb $(seq -f B%g 101 125); ./many.sh $1 $2 /tmp/judgeVb/prog $(seq -f B%g 126 140) h310 h311 h312 h313
echo done >> $2.log
