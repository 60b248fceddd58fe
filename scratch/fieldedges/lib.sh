#!/usr/bin/env bash
# lib.sh NAME: the worktree's library as it is now, to /tmp/fe/NAME
cd /work/fieldedges; mkdir -p /tmp/fe/$1; git diff main > /tmp/fe/$1.patch
cmake --build build/release -j3 --target qdVerifier > /tmp/fe/build.log || { grep -E "error" -A5 /tmp/fe/build.log; exit 1; }
rm -f /tmp/fe/$1/libqdVerifier.so.1; cp -L build/release/libqdVerifier.so.1 /tmp/fe/$1/
