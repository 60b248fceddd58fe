#!/usr/bin/env bash
# all.sh LIBNAME OUT: all 65 field jobs (and h300, h301) with /tmp/lead/LIBNAME, two at a time
cd /tmp/lead; export PROCS=2
./many.sh $1 $2 /tmp/lead/ms/jTf $(seq -f A%g 76 100); ./many.sh $1 $2 /tmp/lead/ms/jUf $(seq -f A%g 101 125); ./many.sh $1 $2 /tmp/judgeVf/job $(seq -f A%g 126 140) h300 h301
echo done >> $2.log
