#!/bin/bash
echo -12 > /proc/$$/autogroup
lib=$1; o=$2; export PROCS=${PROCS:-5}
./many.sh $lib $o/b /tmp/judgeSb/prog B65 B71 B63 B48 B79 h233 &
./many.sh $lib $o/f /tmp/judgeTf/job A77 A79 A84 A89 A100 h242 
./many.sh $lib $o/f /tmp/judgeRf/job A33 A48; wait
