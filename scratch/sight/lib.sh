#!/usr/bin/env bash
# lib.sh NAME: the worktree's library as it is now, to /tmp/sg/NAME
cd /work/sight; mkdir -p /tmp/sg/$1; git diff main > /tmp/sg/$1.patch
cmake --build build/release -j3 --target qdVerifier > /tmp/sg/build.log || { grep -E "error" -A5 /tmp/sg/build.log; exit 1; }
rm -f /tmp/sg/$1/libqdVerifier.so.1; cp -L build/release/libqdVerifier.so.1 /tmp/sg/$1/
