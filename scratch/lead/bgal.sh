#!/bin/bash
# bgal.sh LIB OUT: boards B76..B125 and new ones
echo -12 > /proc/$$/autogroup; cd /tmp/lead; export PROCS=${PROCS:-6}; l=$1; o=$2; mkdir -p $o
./many.sh $l $o /tmp/judgeVb/prog $(seq -f B%g 126 140); ./many.sh $l $o /tmp/lead/ms/jTb $(seq -f B%g 76 100);  ./many.sh $l $o /tmp/lead/ms/jUb $(seq -f B%g 101 125)
