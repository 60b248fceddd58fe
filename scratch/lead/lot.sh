#!/bin/bash
# lot.sh FOLDER SEED PICTURES: fifty by lot for a stranger
mkdir -p $1; rm -f $1/*; shuf --random-source=<(openssl enc -aes-128-ctr -pass pass:$2 -nosalt </dev/zero 2>/dev/null) /tmp/jobs | head -50 | sort -V | while read j; do cp $3/$j-a.png $1/; grep -E "^$j\b" /tmp/all/JOBS.all >> $1/JOBS; done; ls $1/*.png | wc -l
