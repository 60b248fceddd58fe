#!/bin/bash
# all.sh LIB OUT: A76 to A140
cd /tmp/lead
{ for i in $(seq 76 100); do echo /tmp/judgeTf/job A$i; done; for i in $(seq 101 125); do echo /tmp/judgeUf/job A$i; done; for i in $(seq 126 140); do echo /tmp/judgeVf/job A$i; done; } | LP_NUM_THREADS=1 xargs -P ${PROCS:-3} -L1 sh -c 'mkdir -p '$2'; ulimit -v 6000000; LD_PRELOAD=/tmp/lead/'$1'/libqdVerifier.so.1 $0 $1 '$2' >> '$2'.log 2>&1'
