#!/bin/bash
# dbg.sh OUT [SOURCES]: judge with a debugging JudgeSurface and changed sources
root=${ROOT:-/work/agree}; here=$(cd "$(dirname "$0")" && pwd); build=$root/build/release; dir=$(mktemp -d); trap "rm -rf $dir" EXIT
out=$1; shift
flags="-std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root"
for f in /work/desk/judge/judge.cpp $here/JudgeSurface.cpp "$@" $(ls $root/tests/qdVerifierCore/src/engine/programs/*.cpp | grep -v JudgeSurface); do ccache g++-12 $flags -c "$f" -o "$dir/$(basename "$f").o" || echo FAIL & done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$out"
