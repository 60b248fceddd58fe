#!/bin/bash
echo -12 > /proc/$$/autogroup
lib=$1; o=$2; export PROCS=${PROCS:-5}
./many.sh $lib $o/f /tmp/judgeSf/job A71 A54 A74
./many.sh $lib $o/b /tmp/judgeSb/prog B65 B66 B57 B68 B63 B71 B69 B62 h233
./many.sh $lib $o/f /tmp/judgeTf/job A77 A78 A79 A84 A89 A95 A100 h242 h247
./many.sh $lib $o/f /tmp/judgeRf/job A29 A33 A48
./many.sh $lib $o/b /tmp/judgeRb/prog B36 B44
