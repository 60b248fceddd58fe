#!/bin/bash
# gal.sh LIBNAME OUT
cd /tmp/lead; lib=$1; o=$2; export PROCS=2
./many.sh $lib $o/b /tmp/judgeUb/prog $(seq -f 'B%03g' 101 125) $(seq -f 'h%g' 280 293)
./many.sh $lib $o/b /tmp/judgeSb/prog $(seq -f 'B%02g' 51 75) h232 h233 h234 h235
./many.sh $lib $o/b /tmp/judgeTb/prog $(seq -f 'B%02g' 76 99) B100
./many.sh $lib $o/b /tmp/judgeRb/prog $(seq -f 'B%02g' 26 50)
