#!/bin/bash
# split.sh SEED PICTURES PREFIX: all jobs shared out by lot among five folders PREFIX1 to PREFIX5
shuf --random-source=<(openssl enc -aes-128-ctr -pass pass:$1 -nosalt </dev/zero 2>/dev/null) /tmp/jobs250 > /tmp/split.$$
for i in 1 2 3 4 5; do rm -rf $3$i; mkdir -p $3$i; sed -n "$((i*50-49)),$((i*50))p" /tmp/split.$$ | sort -V | while read j; do cp $2/$j-a.png $3$i/; grep "^$j " /tmp/all/JOBS.all | sed -E 's/ nails.*triangles://' >> $3$i/JOBS; done; done
rm /tmp/split.$$
