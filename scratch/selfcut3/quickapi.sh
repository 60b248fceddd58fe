#!/bin/bash
# quick.sh MAIN.cpp OUT [SOURCES of the worktree]: links against /work/selfcut3 (ROOT= another), with changed sources instead of those in the libraries
root=${ROOT:-/work/selfcut3}; build=$root/build/release; dir=$(mktemp -d); trap "rm -rf $dir" EXIT
main=$1; out=$2; shift 2
flags="-std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root"
for f in $main "$@" ; do CCACHE_BASEDIR=$root ccache g++-12 $flags -c "$f" -o "$dir/$(basename "$f").o" & done; wait
libraries=$(awk '/^build api_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$out" -lbenchmark -lpthread
