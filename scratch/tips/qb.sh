#!/bin/bash
# qb.sh OUT BENCH.cpp [changed sources]
out=$1; b=$2; shift 2; root=/work/tips; build=$root/build/release; dir=$(mktemp -d); trap "rm -rf $dir" EXIT
for f in $b "$@"; do CCACHE_BASEDIR=$root ccache g++-12 -std=c++20 -O2 -g1 -w -fopenmp-simd -ffp-contract=off -I$root -c "$f" -o "$dir/$(basename "$f").o" & done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld -Wl,--allow-multiple-definition $(tr " " "\n" <<< "$libraries" | grep -v gtest | tr "\n" " ") -lbenchmark -lbenchmark_main -lpthread -o "$out"
