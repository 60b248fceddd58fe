#!/usr/bin/env bash
# link.sh WORKTREE SOURCE OUT against the static libraries of engine_tests
set -e
root=$(cd "$1" && pwd); build=$root/build/release
ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I"$root" -c "$2" -o "$3.o"
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$3.o" -fuse-ld=lld $libraries -o "$3"
