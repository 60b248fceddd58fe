#!/bin/bash
# fast.sh LIB OUT: jobs that the rule touches
cd /tmp/lead; export PROCS=2; mkdir -p $2; ./many.sh $1 $2 /tmp/lead/ms/jTf A77 A78 A84 A89 A91 A94 A100; ./many.sh $1 $2 /tmp/lead/ms/jUf A110 A114 A115 A117; ./many.sh $1 $2 /tmp/judgeWf/job A154;  ./many.sh $1 $2 /tmp/judgeVf/job A129; LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1 /tmp/pinch/job D148 $2 >/dev/null; cd $2; for i in D148*; do mv $i A${i#D}; done
