#!/usr/bin/env bash
# link.sh WORKTREE SOURCE OUT: a small host against that worktree's release build
root=$(cd "$1" && pwd); build=$root/build/release
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I$root -c "$2" -o "$3.o" && cd "$build" && g++-12 "$3.o" -fuse-ld=lld $libraries -o "$3"
