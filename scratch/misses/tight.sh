#!/usr/bin/env bash
# tight.sh WORKTREE OUT TOLERANCE: the judge of random programs, which forgives less than 0.1 mm
set -e
root=$(cd "$1" && pwd); build=$root/build/release; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
p=tests/qdVerifierCore/src/engine/programs; mkdir -p "$dir/$p"; cp $root/$p/* $dir/$p/
sed -i "s/^constexpr double kTolerance = 0.1;/constexpr double kTolerance = $3;/" "$dir/$p/Program.h"
sed -i "s/kAccuracy = 0.01;/kAccuracy = 0.001;/" "$dir/$p/Mill.h"
for f in /work/desk/judge/judge.cpp $dir/$p/*.cpp; do g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$dir -I$root -c "$f" -o "$dir/$(basename "$f").o" & done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$2"
