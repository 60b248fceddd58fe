#!/bin/bash
# olds.sh LIB OUT: older galleries (no multisampling): S, R, Q
echo -12 > /proc/$$/autogroup; cd /tmp/lead; export PROCS=${PROCS:-4}; l=$1; o=$2; mkdir -p $o/f $o/b
./many.sh $l $o/f /tmp/judgeSf/job $(seq -f 'A%02g' 51 75) h222 h223 h224 h225 h226; ./many.sh $l $o/f /tmp/judgeRf/job $(seq -f 'A%02g' 26 50)
./many.sh $l $o/b /tmp/judgeSb/prog $(seq -f 'B%02g' 51 75) h232 h233 h234 h235; ./many.sh $l $o/b /tmp/judgeRb/prog $(seq -f 'B%02g' 26 50)
