#!/bin/bash
# lib.sh NAME: the worktree's library as it is now, to /tmp/lead/dft-NAME
cd /work/drafted; git diff > /tmp/dft/$1.patch
ninja -C build/release -j2 libqdVerifier.so > /tmp/dft/build.log || { grep -E "error" -A5 /tmp/dft/build.log; exit 1; }
mkdir -p /tmp/lead/dft-$1; cp -L build/release/libqdVerifier.so.1.0.0 /tmp/lead/dft-$1/libqdVerifier.so.1
