#!/bin/bash
cd /work/meshes && CMAKE_BUILD_PARALLEL_LEVEL=3 cmake --build --preset release --target $1 > /tmp/meshes.b 2>&1 || grep -E "error|FAILED" -A5 /tmp/meshes.b | head -40
shift 0; t=$1; shift; build/release/$t "$@" 2>&1 | grep -vE "^\[ +(OK|RUN)|^\[---" | tail -40
