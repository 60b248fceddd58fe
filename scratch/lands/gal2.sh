#!/bin/bash
# LIB : all jobs that the base has, the quick ones first, into /tmp/landsN/g/LIB/b
cd /tmp/lead; export PROCS=${PROCS:-2}; o=/tmp/landsN/g/$1; mkdir -p $o/b $o/l
for l in ${JOBS:-$(awk '{t=0;for(i=1;i<=NF;i++){if($i=="moves")t+=$(i+1);if($i=="pictures")t+=$(i+1)};print t, $1}' g/r3base/b.log | sort -n | awk '{print $2}')}; do
 n=${l#?}; case $l in h*) q=U;; *) if [ $n -gt 100 ]; then q=U; elif [ $n -gt 75 ]; then q=T; elif [ $n -gt 50 ]; then q=S; else q=R; fi;; esac; case $l in h23*) q=S;; esac
 echo $q $l; done | xargs -P $PROCS -L1 sh -c 'LD_PRELOAD=/tmp/lead/'$1'/libqdVerifier.so.1 /tmp/judge$0b/prog $1 '$o/b' > '$o/l'/$1 2>&1'
date > $o/done
