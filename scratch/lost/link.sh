#!/usr/bin/env bash
# link.sh WORKTREE OUT: the judge of random programs, against that worktree's release build
set -e
root=$(cd "$1" && pwd); build=$root/build/release; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
[ -n "$NONINJA" ] || ninja -C "$build" engine_tests >/dev/null
flags="-std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root"
for f in /work/desk/lost/probe.cpp "$root"/tests/qdVerifierCore/src/engine/programs/*.cpp; do
  ccache g++-12 $flags -c "$f" -o "$dir/$(basename "$f").o" &
done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$2"
