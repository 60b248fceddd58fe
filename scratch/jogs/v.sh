#!/bin/bash
# v.sh LIB OUT.png VIEW: one near view of B127
d=$(mktemp -d); LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1 /tmp/judgeVb/prog ${JOB:-B127}@$3 $d >> /tmp/jogs.log 2>&1; mv $d/*.png $2; rmdir $d
