#!/bin/bash
# sv.sh LIB FOLDER T...: saved pictures of own jobs
cd /tmp/ar; l=$1; o=$2; shift 2; mkdir -p $o/png; for j in "$@"; do rm -f $o/$j $o/$j.views; SAVE=$o/$j LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 ./judge $j $o/png >/dev/null 2>&1; done
