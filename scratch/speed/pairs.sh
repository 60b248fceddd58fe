#!/bin/bash
cd /tmp/speedref; ulimit -v 6000000; mkdir -p pm pn
awk '{print "t",$1,$2; print "lib2",$1,$2}' order | xargs -P 2 -L1 sh -c 'case $1 in Tf) x=/tmp/judgeTf/job;; Sf) x=/tmp/judgeSf/job;; Tb) x=/tmp/judgeTb/prog;; Sb) x=/tmp/judgeSb/prog;; esac; d=pm; [ $0 = lib2 ] && d=pn; LD_PRELOAD=/tmp/speedref/$0/libqdVerifier.so.1 $x $2 $d >> $d.log 2>&1'
