#!/bin/bash
# r.sh LIB OUT BOX JOB@VIEW : near view with only the moves around
mkdir -p $2; KEY=${4%%@*}- BOX=$3 LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1 /tmp/ur/j/job $4 $2 | cut -c1-80
