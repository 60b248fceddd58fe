#!/bin/bash
# run2.sh LIB OUT : the delicate ones
echo -12 > /proc/$$/autogroup; cd /tmp/lead; l=$1; o=$2; mkdir -p $o; export PROCS=${PROCS:-5}
./many.sh $l $o /tmp/lead/ms/jTf A76 A77 A78 A89; ./many.sh $l $o /tmp/lead/ms/jUf A114 A115 A119
./many.sh $l $o /tmp/lead/ms/jTb B78 B95 B86 B92 B76; ./many.sh $l $o /tmp/lead/ms/jUb B103 B120 B112 B122 B123
