#!/usr/bin/env bash
# link.sh WORKTREE SOURCE OUT: a program that uses classes which hosts don't see
set -e
root=$(cd "$1" && pwd); build=$root/build/release
g++-12 -std=c++20 -O2 -g1 -w -fopenmp-simd -ffp-contract=off -I$root -c "$2" -o "$3.o"
p=$root/tests/qdVerifierCore/src/engine/programs
for f in Program Nail; do ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root -c $p/$f.cpp -o $3.$f.o; done
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$3.o" $3.Program.o $3.Nail.o -fuse-ld=lld $libraries -o "$3"
