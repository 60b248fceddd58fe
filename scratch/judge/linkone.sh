#!/usr/bin/env bash
# linkone.sh WORKTREE FILE.cpp OUT: a program that looks inside the engine, against that worktree's release build (engine_tests must be built)
set -e
root=$(cd "$1" && pwd); build=$root/build/release; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
for f in "$2" "$root"/tests/qdVerifierCore/src/engine/programs/*.cpp; do
  ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I"$root" -c "$f" -o "$dir/$(basename "$f").o" &
done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
libraries=$(echo "$libraries" | sed "s,[^ ]*gtest_main[^ ]*,,g")
out=$(realpath -m "$3"); cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$out"
