#!/usr/bin/env bash
# linkn.sh WORKTREE SOURCE OUT: a host with the tests' Nail.cpp and Program.cpp (engine_tests and turning_benchmark built)
set -e
cd "$1/build/release"
l=$(awk '/^build turning_benchmark:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I"$1" "$2" $1/tests/qdVerifierCore/src/engine/programs/Nail.cpp -fuse-ld=lld $l -o "$3"
