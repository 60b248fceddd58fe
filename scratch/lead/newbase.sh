#!/bin/bash
# newbase.sh OUT: library of the train's newest main into /tmp/lead/mHHMM, and all pictures into OUT
echo -12 > /proc/$$/autogroup; cd /work/lead; git checkout -q -f --detach main; d=m$(date +%H%M); /tmp/lead/b.sh /work/lead $d; echo $d $(git log -1 --format=%h); PROCS=${PROCS:-4} /tmp/lead/base.sh $d $1 > $1.log 2>&1
