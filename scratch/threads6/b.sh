#!/bin/bash
# b.sh NAME: build the worktree's library into /tmp/lead/t6NAME
export CMAKE_BUILD_PARALLEL_LEVEL=2
cd /work/threads6 && cmake --build --preset release --target qdVerifier > /tmp/t6/build.log 2>&1 || { grep -m5 -A5 error /tmp/t6/build.log; exit 1; }
mkdir -p /tmp/lead/t6$1; cp build/release/libqdVerifier.so.1.0.0 /tmp/lead/t6$1/libqdVerifier.so.1
