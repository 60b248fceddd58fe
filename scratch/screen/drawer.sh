#!/usr/bin/env bash
# drawer.sh N LIST: one of two workers; takes lines "FACTOR JOB" off LIST by turns (line number mod 2 = N), draws the first view into /tmp/screen/FACTOR. Lets the one who looks have its place (lock L1) between two jobs.
n=$1; cd /tmp/screen
prog(){ m=f; [ ${1:0:1} = B ] && m=b; k=${1:1}; k=${k%%@*}; if [ $k -gt 185 ]; then [ $m = f ] && echo /tmp/judgeZ/fields || echo /tmp/judgeZb/boards; return; fi; if [ $k -gt 170 ]; then [ $m = f ] && echo /tmp/judgeY/fields || echo /tmp/judgeY/boards; return; fi; if [ $k -le 100 ]; then j=T; elif [ $k -le 125 ]; then j=U; elif [ $k -le 140 ]; then j=V; elif [ $k -le 155 ]; then j=W; else j=X; fi; echo /tmp/n4/judge$j$m.prog; }
while :; do
  [ -e stop ] && exit
  [ $n = 1 ] && while [ -e want ]; do sleep 0.2; done
  l=$(flock Q sh -c 'head -1 LIST; sed -i 1d LIST'); [ -z "$l" ] && exit
  set -- $l; mkdir -p $1
  case $2 in *@*) v=$2;; *) v=$2;; esac
  flock L$n env FINER=$1 LD_PRELOAD=/tmp/lead/p0/libqdVerifier.so.1 bash -c 'ulimit -v 6000000; exec '$(prog $2)' "$0" '$1 "$v" >> $1.log 2>&1
  echo "$(date +%T) $l" >> done.log
done
