#!/bin/bash
# dumps and base pictures of all jobs
cd /tmp/lead; ulimit -v 6000000; echo 0 > /proc/$$/autogroup 2>/dev/null
list() { for i in $(seq 0 24); do echo "/tmp/lead/ms/jTf A$((76+i))"; echo "/tmp/lead/ms/jTb B$((76+i))"; echo "/tmp/lead/ms/jUf A$((101+i))"; echo "/tmp/lead/ms/jUb B$((101+i))"; [ $i -lt 15 ] && { echo "/tmp/judgeVf/job A$((126+i))"; echo "/tmp/judgeVb/prog B$((126+i))"; echo "/tmp/judgeWf/job A$((141+i))"; echo "/tmp/judgeWb/prog B$((141+i))";  echo "/tmp/judgeXf/job A$((156+i))"; echo "/tmp/judgeXb/prog B$((156+i))"; }; done; true; }
list | xargs -P 2 -L 1 sh -c 'QD_DUMP=/tmp/stubs/d/$1.part LD_PRELOAD=/tmp/lead/stubsdump/libqdVerifier.so.1 "$0" $1 /tmp/stubs/base >> /tmp/stubs/base.log 2>&1; mv /tmp/stubs/d/$1.part /tmp/stubs/d/$1'
