#!/bin/bash
declare -A p=([Tb]=/tmp/lead/ms/jTb [Ub]=/tmp/lead/ms/jUb [Vb]=/tmp/judgeVb/prog [Wb]=/tmp/judgeWb/prog [Xb]=/tmp/judgeXb/prog)
cd /tmp/lead; export PROCS=2
for j in Vb Xb Wb Ub Tb; do ./many.sh $1 $2 ${p[$j]} $(awk -v j=$j '$1==j{print $2}' /tmp/t6/bars); done
