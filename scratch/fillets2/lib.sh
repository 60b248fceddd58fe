#!/usr/bin/env bash
# lib.sh NAME: the worktree's library as it is now, to /tmp/fi/NAME
cd /work/fillets; git diff > /tmp/fi/$1.patch
cd build/release; ninja -j3 qdVerifier > /tmp/fi/build.log || { grep -E "error" -A5 /tmp/fi/build.log; exit 1; }
mkdir -p /tmp/fi/$1; cp -L libqdVerifier.so.1 /tmp/fi/$1/
