#!/bin/bash
# link.sh MAIN.cpp OUT [SOURCES of the worktree]: links against /work/proof, with changed sources instead of those in the libraries
root=${ROOT:-/work/proof}; build=$root/build/release; dir=$(mktemp -d); trap "rm -rf $dir" EXIT
exec 2>&1
main=$1; out=$2; shift 2
flags="-std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root"
for f in $main "$@" "$root"/tests/qdVerifierCore/src/engine/programs/*.cpp; do ccache g++-12 $flags -c "$f" -o "$dir/$(basename "$f").o" & done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$out"
