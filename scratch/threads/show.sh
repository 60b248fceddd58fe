#!/bin/bash
# show.sh FROM TO T0 T1 R0
awk -v a=$1 -v b=$2 -v t0=$3 -v t1=$4 -v r0=$5 '{k=$1; if (k<0) k+=360; if (k<a||k>b) next; for(i=1;i<=NF;i++) if($i=="t" && ($(i-1)=="cell"||$(i-1)=="end")) {t=$(i+1)+0; r=$(i+3)+0}; if (t>t0&&t<t1&&r>r0) {$1=k; print}}' /tmp/th/dbg.txt | sort -n | uniq
