#!/bin/bash
# q.sh MAIN.cpp OUT [CHANGED SOURCES]
root=/work/meshes; build=$root/build/release; dir=$(mktemp -d); trap "rm -rf $dir" EXIT
main=$1; out=$2; shift 2
names=" $(for f in "$@"; do basename $f; done | tr '\n' ' ') "
for f in "$@" $main $(for p in "$root"/tests/qdVerifierCore/src/engine/programs/*.cpp; do [[ $names == *" $(basename $p) "* ]] || echo $p; done); do CCACHE_BASEDIR=$root ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root -c "$f" -o "$dir/$(basename "$f").o" || exit 1; done
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja" | sed "s,[^ ]*gtest_main[^ ]*,,g")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld -Wl,--allow-multiple-definition $libraries -o "$out"
