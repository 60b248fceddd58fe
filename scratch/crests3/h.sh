#!/bin/bash
# h.sh LIB OUT : h302 of some widths, sheet of -c
cd /tmp/c3
for w in ${WS:-1.9 2.3 2.5 2.7 2.9}; do d=$2/w$w; mkdir -p $d; W=$w LD_PRELOAD=${LIBDIR:-/tmp/lead}/$1/libqdVerifier.so.1 /tmp/judgeWf/jh h302 $d 2>&1 | grep -i error; done
/work/desk/gallery/sheet $2.png 2 $(for w in ${WS:-2.3 2.5 2.7 2.9}; do echo $2/w$w/h302-c.png; done)
