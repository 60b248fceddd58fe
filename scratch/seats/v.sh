#!/bin/bash
# v.sh LIB OUT "ENV…" JOB…: jobs of judgeUb (T: before a job: of judgeTb) with settings
l=$1 o=$2 e=$3; shift 3; mkdir -p $o; ulimit -v 6000000
printf '%s\n' "$@" | LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 xargs -P 2 -I{} sh -c 'j={}; p=/tmp/lead/ms/jUb; case $j in T:*) p=/tmp/lead/ms/jTb; j=${j#T:};; esac; env '"$e"' $p $j '$o' >> '$o'.log 2>&1'
