#!/bin/bash
# fast.sh LIB OUT: the jobs that the rules touch
cd /tmp/lead; export PROCS=1; mkdir -p $2; ./many.sh $1 $2 /tmp/lead/ms/jTf A76 A77 A78 A79 A84 A89 A91; ./many.sh $1 $2 /tmp/lead/ms/jUf A110 A114 A115 A117; ./many.sh $1 $2 /tmp/judgeVf/job A129 A135 A140; ./many.sh $1 $2 /tmp/judgeWf/job A154 A148
