#!/bin/bash
# smgal.sh LIB OUT: all 100 newest, and what differs from /tmp/wave
echo -12 > /proc/$$/autogroup; cd /tmp/lead; export PROCS=${PROCS:-5}; l=$1; o=$2; mkdir -p $o/f $o/b
./many.sh $l $o/f /tmp/lead/ms/jTf $(seq -f A%g 76 100);  ./many.sh $l $o/f /tmp/lead/ms/jUf $(seq -f A%g 101 125); ./many.sh $l $o/b /tmp/lead/ms/jTb $(seq -f B%g 76 100);  ./many.sh $l $o/b /tmp/lead/ms/jUb $(seq -f B%g 101 125)
SKIP=0 /tmp/cmp/spots2 ${OLD:-/tmp/wave}/f $o/f $o/f.png 60 > $o/f.txt;  SKIP=0 /tmp/cmp/spots2 ${OLD:-/tmp/wave}/b $o/b $o/b.png 60 > $o/b.txt; tail -n 1 $o/f.txt $o/b.txt
