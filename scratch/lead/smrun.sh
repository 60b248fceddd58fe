#!/bin/bash
# smrun.sh LIB OUT [SWITCH=…]
echo -12 > /proc/$$/autogroup; cd /tmp/lead; l=$1; o=$2; shift 2; mkdir -p $o; export PROCS=4; for s in "$@"; do export $s; done
./many.sh $l $o /tmp/lead/ms/jTf A77 A78 A89; ./many.sh $l $o /tmp/lead/ms/jUf A115 A119;
./many.sh $l $o /tmp/lead/ms/jTb B78 B95 ; ./many.sh $l $o /tmp/lead/ms/jUb B102 B103 B109 B112 B122 B123
