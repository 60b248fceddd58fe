#!/usr/bin/env bash
# link.sh WORKTREE OUT: replay, against that worktree's release build
set -e
root=$(cd "$1" && pwd); build=$root/build/release
export CMAKE_BUILD_PARALLEL_LEVEL=2
ninja -j1 -C "$build" libqdVerifier.so.1.0.0 | grep -E "error|FAILED" || true
ccache g++-12 -std=c++20 -O2 -w -ffp-contract=off -I$root -c /tmp/bp/src/replay.cpp -o "$2.o"
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$2.o" -fuse-ld=lld $libraries -lEGL -lGL -lGLU -o "$2"
