#!/bin/bash
echo -12 > /proc/$$/autogroup; cd /tmp/lead; export PROCS=5; ./many.sh $1 $2 /tmp/lead/ms/jUb B102 B103 B105 B109; ./many.sh $1 $2 /tmp/judgeVb/prog B126 B127 B133 B136 B137;  ./many.sh $1 $2 /tmp/judgeWb/prog B142
