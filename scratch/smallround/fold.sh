#!/bin/bash
# fold.sh: draws jobs with smallroundn1, a log for each
cd /tmp/smallround; mkdir -p n2/b n2/log; export LD_PRELOAD= 
run() { LD_PRELOAD=/tmp/lead/smallroundn1/libqdVerifier.so.1 timeout 60 /tmp/judge$1/prog $2 n2/b > n2/log/$2 2>&1; }
export -f run
( for i in $(seq 51 75); do echo "Sb B$i"; done;  for i in $(seq 76 99); do echo "Tb B$i"; done; for i in $(seq 26 50); do echo "Rb B$i"; done ) | xargs -P 1 -L1 bash -c 'run $0 $1'
