#!/bin/bash
# ev2.sh OUT MR MS
export MR=$2 MS=$3 PROCS=4; o=$1
./many.sh maj $o /tmp/judgeSb/prog B65 h233 B68 &
./many.sh maj $o /tmp/judgeRf/job h208 A48
./many.sh maj $o /tmp/judgeTf/job A77 A78 A79 A84 A89 A100 h242;  wait
