#!/bin/bash
# fields.sh LIB OUT
cd /tmp/lead; export PROCS=${PROCS:-1}
./many.sh $1 $2 /tmp/lead/ms/jUf $(seq -f A%g 101 125); ./many.sh $1 $2 /tmp/judgeVf/job $(seq -f A%g 126 140) h300 h301; ./many.sh $1 $2 /tmp/lead/ms/jTf $(seq -f A%g 76 100)
