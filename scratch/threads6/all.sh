#!/bin/bash
# all.sh LIB OUT: all jobs with threads of judges T to X
declare -A p=([Tb]=/tmp/lead/ms/jTb [Ub]=/tmp/lead/ms/jUb [Vb]=/tmp/judgeVb/prog [Wb]=/tmp/judgeWb/prog [Xb]=/tmp/judgeXb/prog)
cd /tmp/lead; export PROCS=${PROCS:-2}
for j in Vb Xb Wb Ub Tb; do ./many.sh $1 $2 ${p[$j]} $(awk -v j=$j '$1==j && $2 !~ /^h[0-2]/{print $2}' /tmp/t6/tjobs); done
