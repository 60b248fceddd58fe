#!/bin/bash
n=$1; l=$2; shift 2; mkdir -p /tmp/pockets/$n; env "$@" LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 /tmp/judgeUb/prog B102 /tmp/pockets/$n >/tmp/pockets/$n/log 2>&1;  /tmp/lead/crop /tmp/pockets/$n/B102-c.png 200 320 160 320 3 /tmp/pockets/$n.png
