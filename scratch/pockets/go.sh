#!/bin/bash
# go.sh LIB NAME VARS...: pocket with switches
lib=$1; n=$2; shift 2; mkdir -p /tmp/pockets/$n
env BOX=62,26,10,92,56,43.9 "$@" LD_PRELOAD=/tmp/lead/$lib/libqdVerifier.so.1 /tmp/judgeUb/prog "B123@76,41,28,28,-50,50" /tmp/pockets/$n 2>&1 | cut -c1-80
