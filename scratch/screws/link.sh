#!/usr/bin/env bash
# link.sh WORKTREE FILE.cpp OUT: a program that needs only the nails of the judge's folder; less to compile than ../judge/linkone.sh
set -e
root=$(cd "$1" && pwd); build=$root/build/release; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
for f in "$2" "$root"/tests/qdVerifierCore/src/engine/programs/Nail.cpp; do
  ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I"$root" -c "$f" -o "$dir/$(basename "$f").o" &
done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
libraries=${libraries/lib\/libgtest_main.a/}
out=$(realpath -m "$3"); cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$out"
