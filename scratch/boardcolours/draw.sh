#!/bin/bash
# draw.sh LIB OUT JOB...: (B76..B100 with jTb, others jUb), 2 at a time
lib=/tmp/lead/$1/libqdVerifier.so.1; d=$2; shift 2; mkdir -p $d; ulimit -v 6000000
printf '%s\n' "$@" | xargs -P ${PROCS:-2} -I{} sh -c 'j={}; n=${j#B}; n=${n%%@*}; p=/tmp/lead/ms/jUb; case $j in B*) [ "$n" -le 100 ] && p=/tmp/lead/ms/jTb;; esac; LD_PRELOAD='$lib' $p {} '$d' >> '$d'.log 2>&1'
