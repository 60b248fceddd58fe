#!/bin/bash
# cmpf.sh PROGRAM JOB: counts light that differs (library t4)
cd /tmp/seats/cmpg; CMP=1 LD_PRELOAD=/tmp/lead/t4/libqdVerifier.so.1 $1 $2 . 2> $2.txt >/dev/null; echo "$2 $(grep -c '^AT' $2.txt)"
