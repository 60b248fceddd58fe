#!/usr/bin/env bash
# lib.sh NAME: the worktree's library as it is now, to /tmp/dr/NAME
cd /work/drafted; git diff > /tmp/dr/$1.patch
cd build/release; ninja -j3 qdVerifier > /tmp/dr/build.log || { grep -E "error" -A5 /tmp/dr/build.log; exit 1; }
mkdir -p /tmp/dr/$1; cp -L libqdVerifier.so.1 /tmp/dr/$1/
