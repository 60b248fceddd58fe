#!/bin/bash
# run2.sh KIND N: stops at the first group of jobs that look different
cd /tmp/broom1d; k=$1; n=$2; d=pic/$k$n; rm -rf $d; mkdir -p $d
if [ $k = b ]; then groups="b01,b02,b03,b05,b08 e01,e05,e10 m01,m05,m09,m12 b n q s u,x,r m,e"; else groups="f01,f05,f10,f15 g01,g04,g06,g10 f,g e,q,m,r"; fi
for g in $groups; do
  p=./sw_L; case $g in f*|g*) p=./sw_F;; esac
  if [ $k = b ]; then BOARDS=1 OFF=$n $p ${g//,/ } $d > $d.log 2>&1; else OFF=$n $p ${g//,/ } $d > $d.log 2>&1; fi
  r=$(./differ $d pic/${k}0 | awk -F, "{print NF-1, substr(\$0,1,150)}")
  rm -f $d/*.png
  [ "${r%% *}" = -1 ] || { echo "$k$n $(date +%T) $g: $r" >> res2.txt; exit; }
done
echo "$k$n $(date +%T) SAME" >> res2.txt
