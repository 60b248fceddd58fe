#!/bin/bash
# all.sh LIB OUT [from]: A76 to A155, h300..h302
cd /tmp/lead; mkdir -p $2
{ for i in $(echo 91 98 76 77; seq 78 90; seq 92 97; seq 99 100); do echo /tmp/lead/ms/jTf A$i; done; for i in $(seq 101 125); do echo /tmp/lead/ms/jUf A$i; done; for i in $(seq 126 140) ; do echo /tmp/judgeVf/job A$i; done; echo /tmp/judgeVf/job h300;  echo /tmp/judgeVf/job h301; for i in $(echo 154 148; seq 141 147; seq 149 153; echo 155); do echo /tmp/judgeWf/job A$i; done; } | LP_NUM_THREADS=1 xargs -P ${PROCS:-2} -L1 sh -c 'ulimit -v 6000000; LD_PRELOAD=/tmp/lead/'$1'/libqdVerifier.so.1 $0 $1 '$2' >> '$2'.log 2>&1'
