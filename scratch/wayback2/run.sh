#!/bin/bash
# run.sh PROGRAM FIRST COUNT JOBS
p=$1; f=$2; c=$3; j=${4:-3}; for ((i=0;i<j;i++)); do $p $((f+i*c/j)) $((c/j)) > $p.out.$$.$i & done; wait; cat $p.out.$$.* | grep -E " bad|^left|^check|^ *$" | awk '/^left/{for(i=6;i<=NF;i++){split($i,a,":");l[a[1]]+=a[2]}} / bad/{b+=$1} /^check/{for(i=6;i<=NF;i++){split($i,a,":");o[a[1]]+=a[2]}} END{printf "%d bad; left", b; for(i=-20;i<60;i++) if(l[i]) printf " %d:%d", i,l[i]; printf "; check"; for(i=-20;i<60;i++) if(o[i]) printf " %d:%d", i,o[i]; print ""}'; rm -f $p.out.$$.*
