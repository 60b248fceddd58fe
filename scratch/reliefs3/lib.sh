#!/usr/bin/env bash
# lib.sh NAME: the worktree's library as it is now, to /tmp/rl3/NAME
cd /work/reliefs3/build/release; ninja -j3 qdVerifier > /tmp/rl3/build.log || { grep -E "error" /tmp/rl3/build.log; exit 1; }
mkdir -p /tmp/rl3/$1; cp -L libqdVerifier.so.1 /tmp/rl3/$1/
