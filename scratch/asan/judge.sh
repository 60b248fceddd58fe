#!/usr/bin/env bash
# link.sh TREE OUT: judge against asan build
set -e
root=$(cd "$1" && pwd); build=$root/build/asan; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
flags="-std=c++20 -O1 -g1 -w -fopenmp-simd -ffp-contract=off -fsanitize=address,undefined,float-cast-overflow -fsanitize-recover=all -D_GLIBCXX_ASSERTIONS -include /work/desk/asan/QdCheck.h -I$root"
for f in /work/desk/judge/judge.cpp "$root"/tests/qdVerifierCore/src/engine/programs/*.cpp; do
  ccache g++-12 $flags -c "$f" -o "$dir/$(basename "$f").o" &
done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 -fsanitize=address,undefined "$dir"/*.o -fuse-ld=lld $libraries -o "$2"
