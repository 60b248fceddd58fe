#!/bin/bash
# run3.sh LIB OUT : crumbs
echo -12 > /proc/$$/autogroup; cd /tmp/lead; l=$1; o=$2; mkdir -p $o; export PROCS=${PROCS:-5}
./many.sh $l $o /tmp/lead/ms/jTf A77 A78;  ./many.sh $l $o /tmp/lead/ms/jTb B88; ./many.sh $l $o /tmp/lead/ms/jUb B102 B103 B105 B109 B123 B110
./many.sh $l $o /tmp/judgeSb/prog B65 B63
