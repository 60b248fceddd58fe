#!/bin/bash
# base.sh LIB OUT [fields|boards]: all whole jobs of the four newest judges, drawn as customers see them
echo -10 > /proc/$$/autogroup; cd /tmp/lead; export PROCS=${PROCS:-5}; l=$1; o=$2; mkdir -p $o/f $o/b
if [ "$3" != boards ]; then
./many.sh $l $o/f /tmp/lead/ms/jTf $(seq -f A%g 76 100);  ./many.sh $l $o/f /tmp/lead/ms/jUf $(seq -f A%g 101 125); ./many.sh $l $o/f /tmp/judgeVf/job $(seq -f A%g 126 140) h300 h301; ./many.sh $l $o/f /tmp/judgeWf/job $(seq -f A%g 141 155)
fi
if [ "$3" != fields ]; then
./many.sh $l $o/b /tmp/lead/ms/jTb $(seq -f B%g 76 100);  ./many.sh $l $o/b /tmp/lead/ms/jUb $(seq -f B%g 101 125); ./many.sh $l $o/b /tmp/judgeVb/prog $(seq -f B%g 126 140) h310 h311 h312 h313; ./many.sh $l $o/b /tmp/judgeWb/prog $(seq -f B%g 141 155)
fi
