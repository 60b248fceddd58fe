#!/usr/bin/env bash
# all.sh LIB FOLDER: pictures of all height-field jobs
mkdir -p $2; cd /tmp/rl3
for j in "f g" "e q u x s" "m r t n"; do LD_LIBRARY_PATH=/tmp/rl3/$1 ./all $j $2 > $2.${j:0:1}.log & done; wait
