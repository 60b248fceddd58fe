#!/bin/bash
# gd.sh NAME CAND...: draws 190 jobs with candidates, lists differences
cd /tmp/cr2; n=$1; shift; [ -n "$1" ] && python3 cand.py v/$n.cpp "$@"; ./mkg.sh /work/desk/feet/again.cpp /tmp/cr2/g-$n /tmp/cr2/v/$n.cpp 2>&1 | tail -3; rm -rf g/$n; mkdir -p g/$n; export LP_NUM_THREADS=1
ls /tmp/ns/d/*.s /tmp/ns/n5.d/*.s | xargs -P 2 -n 12 ./g-$n g/$n a > g/$n.log 2>&1; SKIP=0 /tmp/cmp/spots2 g/e5 g/$n $n.png 60
