#!/bin/bash
set -e
# link.sh WORKTREE FILE.cpp OUT [SOURCES]: like helix/linkone.sh, but outlines of tools are exact to 1e-5
root=$(cd "$1" && pwd); build=$root/build/release; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
main=$2; out=$(realpath -m "$3"); shift 3
inc=$dir/tests/qdVerifierCore/src/engine; mkdir -p $inc; cp -r $root/tests/qdVerifierCore/src/engine/programs $inc/
sed -i 's/kAccuracy = 0.01;/kAccuracy = 1e-4;/' $inc/programs/Mill.h
for f in $main "$@" $inc/programs/{DrawProgram,Nail,Program}.cpp; do
  g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$dir -I"$root" -c "$f" -o "$dir/$(basename "$f").o" &
done; wait; [ -f "$dir/$(basename "$main").o" ]
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
libraries=${libraries/lib\/libgtest_main.a/}
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$out"
