#!/bin/bash
# pr.sh LIB JOBS..: probes with three nails
lib=$1; shift; export LD_PRELOAD=/tmp/lead/$lib/libqdVerifier.so.1
for n in ${N:-0.28 0.36 0.46}; do mkdir -p pr$lib/$n; for j in $@; do NAILS=$n /tmp/judgeUb/prog $j pr$lib/$n; done; done > pr$lib.log 2>&1
