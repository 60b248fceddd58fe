#!/bin/bash
# ev.sh OUT SN FM SS: draws the colour jobs
export SN=$2 FM=$3 SS=$4 PROCS=4; o=$1
./many.sh env $o /tmp/judgeSb/prog B65 h233 B68 &
./many.sh env $o /tmp/judgeRf/job h208 A48
./many.sh env $o /tmp/judgeTf/j1 A77 A78 A79; ./many.sh env $o /tmp/judgeTf/j2 A84;./many.sh env $o /tmp/judgeTf/j3 A89;  wait
