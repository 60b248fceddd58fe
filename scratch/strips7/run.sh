#!/bin/bash
# run.sh LIB JOBVIEW... : with env
l=$1; shift; LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 /tmp/strips7/rough "$@"
