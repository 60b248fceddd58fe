#!/bin/bash
# one.sh PROGRAM JOB FINER LIB
ulimit -v 5000000; mkdir -p /tmp/crs/$$; FINER=$3 LD_PRELOAD=/tmp/lead/$4/libqdVerifier.so.1 timeout 100 $1 $2 /tmp/crs/$$ >/dev/null 2>&1; r=$?; [ $r != 0 ] && echo "$2 FINER=$3: $r" >> /tmp/crs/bad; rm -rf /tmp/crs/$$
