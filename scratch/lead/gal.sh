#!/bin/bash
# gal.sh LIB OUT: all galleries
echo -12 > /proc/$$/autogroup
lib=$1; o=$2; export PROCS=${PROCS:-3}
f=$(seq -f 'A%02g' 51 75); ./many.sh $lib $o/f /tmp/judgeSf/job $f h208 h222 h223 h224 h225 h226
f=$(seq -f 'B%02g' 51 75); ./many.sh $lib $o/b /tmp/judgeSb/prog $f h232 h233 h234 h235
./many.sh $lib $o/f /tmp/judgeTf/job $(seq -f 'A%02g' 76 100) h242 h243 h244 h245 h246 h247
./many.sh $lib $o/f /tmp/judgeRf/job $(seq -f 'A%02g' 26 50)
./many.sh $lib $o/b /tmp/judgeRb/prog $(seq -f 'B%02g' 26 50)
./many.sh $lib $o/b /tmp/judgeTb/prog $(seq -f 'B%02g' 76 99) B100
