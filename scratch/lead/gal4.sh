#!/bin/bash
echo -12 > /proc/$$/autogroup
lib=$1; o=$2; export PROCS=${PROCS:-3}
./many.sh $lib $o/b /tmp/judgeSb/prog B65 h233 &
./many.sh $lib $o/b /tmp/judgeRb/prog B48 &
./many.sh $lib $o/f /tmp/judgeTf/job A77 A84 A89 h242 
./many.sh $lib $o/f /tmp/judgeRf/job A33 A48 h202; wait
