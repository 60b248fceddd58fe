#!/bin/bash
# mk.sh NAME: build this worktree's library into /tmp/lead/NAME
export CMAKE_BUILD_PARALLEL_LEVEL=2; cd ${W:-/work/seats2} && ninja -j2 -C build/release libqdVerifier.so.1 2>&1 | grep -E "error|FAILED|warning" ; mkdir -p /tmp/lead/$1 && cp build/release/libqdVerifier.so.1.0.0 /tmp/lead/$1/libqdVerifier.so.1
