#!/bin/bash
# eyes.sh PICTURES OUT: folders for strangers, with what each job does
s=$1; o=$2; rm -rf $o
add(){ mkdir -p $o/$1; for n in $(seq $3 $4); do ln $s/$5/$2$n-a.png $o/$1/; done; grep -hoE "^$2[0-9]+ nails.*" /tmp/base/$5.log | sort -u -V | awk -v a=$3 -v b=$4 '{n=substr($1,2)+0} n>=a&&n<=b&&!d[$1]++' > $o/$1/JOBS; }
add A76 A 76 100 f; add A101 A 101 125 f; add A126 A 126 155 f; add B76 B 76 100 b; add B101 B 101 125 b; add B126 B 126 155 b; wc -l $o/*/JOBS
