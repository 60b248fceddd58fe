#!/bin/bash
# q.sh OUT [changed sources…]: judge with DUMP=folder against /work/lastskin
out=$1; shift; root=/work/lastskin; build=$root/build/release; dir=$(mktemp -d); trap "rm -rf $dir" EXIT
for f in ${MAIN:-/work/desk/judge/judge.cpp} /work/desk/lastskin/JudgeDump.cpp "$@" $(ls "$root"/tests/qdVerifierCore/src/engine/programs/*.cpp | grep -v JudgeSurface); do
 CCACHE_BASEDIR=$root ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root -c "$f" -o "$dir/$(basename "$f").o" & done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld -Wl,--allow-multiple-definition $libraries -o "$out"
