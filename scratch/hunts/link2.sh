#!/usr/bin/env bash
# link2.sh WORKTREE OUT FILES…: the judge with its own main (judge2.cpp: exceptions are reported) and other versions of some source files
set -e
root=$(cd "$1" && pwd); out=$(realpath "$2"); build=$root/build/release; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
flags="-std=c++20 -O2 -g1 -w -fopenmp-simd -ffp-contract=off $EXTRA -I$root $(for r in $build/roots/*; do echo -I$r; done)"
for f in /work/desk/hunts/judge2.cpp "$root"/tests/qdVerifierCore/src/engine/programs/*.cpp "${@:3}"; do
  ccache g++-12 $flags -c "$f" -o "$dir/$(basename "$f").o" &
done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$out"
