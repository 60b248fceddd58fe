#!/bin/bash
# b.sh NAME: builds the worktree's library (2 jobs) into /tmp/lead/NAME
export CMAKE_BUILD_PARALLEL_LEVEL=2
cd /work/underrim; [ -f build/release/build.ninja ] || cmake --preset release >/tmp/underrim.cfg 2>&1
cmake --build --preset release --target qdVerifier -j2 2>&1 | grep -E "error|Linking CXX shared" | head -20
mkdir -p /tmp/lead/$1; rm -f /tmp/lead/$1/libqdVerifier.so.1; cp build/release/libqdVerifier.so.1.0.0 /tmp/lead/$1/libqdVerifier.so.1
