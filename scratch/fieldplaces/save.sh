#!/bin/bash
# save.sh: all 65 fields by the library with SAVE
mkdir -p /tmp/fp/s /tmp/fp/sp
{ echo /tmp/judgeVf/job A135; for i in 98 91 85; do echo /tmp/lead/ms/jTf A$i; done; echo /tmp/lead/ms/jUf A118; for i in $(seq 126 140); do echo /tmp/judgeVf/job A$i; done; for i in $(seq 101 125); do echo /tmp/lead/ms/jUf A$i; done; for i in $(seq 76 100); do echo /tmp/lead/ms/jTf A$i; done; } | awk '!s[$0]++' | xargs -P 2 -L1 sh -c 'rm -f /tmp/fp/s/$1.views; SAVE=/tmp/fp/s/$1 LD_PRELOAD=/tmp/lead/fieldplaces0/libqdVerifier.so.1 $0 $1 /tmp/fp/sp > /tmp/fp/s/$1.log 2>&1'
