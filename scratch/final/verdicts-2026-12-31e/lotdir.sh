#!/bin/bash
# lotdir.sh SEED PICTURES OUT [COUNT]: fifty jobs by lot from /tmp/jobs250, with their lines of JOBS.all
rm -rf $3; mkdir -p $3
shuf --random-source=<(openssl enc -aes-128-ctr -pass pass:$1 -nosalt </dev/zero 2>/dev/null) /tmp/jobs250 | head -${4:-50} | sort -V > $3.list
while read j; do cp $2/$j-a.png $3/; grep "^$j " /tmp/all/JOBS.all | sed -E 's/ nails.*triangles://' >> $3/JOBS; done < $3.list
ls $3 | wc -l
