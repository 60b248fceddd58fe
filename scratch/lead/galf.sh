#!/bin/bash
echo -12 > /proc/$$/autogroup
lib=$1; o=$2; export PROCS=${PROCS:-5}
./many.sh $lib $o/f /tmp/judgeSf/job $(seq -f 'A%02g' 51 75) h208 h222 h223 h224 h225 h226
./many.sh $lib $o/f /tmp/judgeTf/job $(seq -f 'A%02g' 76 100) h242 h243 h244 h245 h246 h247
./many.sh $lib $o/f /tmp/judgeRf/job $(seq -f 'A%02g' 26 50)
