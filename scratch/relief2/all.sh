#!/usr/bin/env bash
# all.sh PROGRAM: all jobs of height fields into /tmp/rlf/all.PROGRAM, and which pictures differ from base
cd /tmp/rlf; mkdir -p all.$1
./$1.e all.$1 > all.$1.log 2>&1 & e=$!
./$1.f all.$1 > all.$1.f.log 2>&1 ; wait $e
[ -x differ ] || g++-12 -O2 -w /work/desk/gallery/differ.cpp -o differ -lm
./differ ${2:-base} all.$1 > all.$1.diff; head -${3:-50} all.$1.diff
