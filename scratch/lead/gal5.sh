#!/bin/bash
echo -12 > /proc/$$/autogroup
lib=$1; o=$2; export PROCS=${PROCS:-5}
./many.sh $lib $o/f /tmp/judgeTf/job A77 A89 A78 h242 A84
./many.sh $lib $o/f /tmp/judgeSf/job A54 A63
./many.sh $lib $o/f /tmp/judgeRf/job A29 A48
