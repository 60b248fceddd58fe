#!/usr/bin/env bash
# lib.sh NAME: the worktree's library as it is now, to /tmp/mi/NAME
cd /work/mitre; git diff > /tmp/mi/$1.patch
cd build/release; ninja -j3 qdVerifier engine_tests > /tmp/mi/build.log || { grep -E "error" -A5 /tmp/mi/build.log; exit 1; }
mkdir -p /tmp/mi/$1; cp -L libqdVerifier.so.1 /tmp/mi/$1/
