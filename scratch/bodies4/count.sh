#!/bin/bash
# count.sh SOURCES OUT [MAIN.cpp]: MAIN.cpp (count.cpp) with the triangulation's two changed sources of the folder SOURCES (`git show` of BlockSurface.cpp, CellPatches.cpp and .h in their place), the rest from /work/bodies4's libraries
root=/work/bodies4; build=$root/build/release; dir=$(mktemp -d); trap "rm -rf $dir" EXIT
flags="-std=c++20 -O3 -g1 -w -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -fopenmp-simd -ffp-contract=off"
ccache g++-12 $flags -I$root -c ${3:-/work/desk/bodies4/count.cpp} -o $dir/main.o &
for f in BlockSurface CellPatches; do ccache g++-12 $flags -I$1 -I$root -c $1/qdVerifierCore/src/triangulation/$f.cpp -o $dir/$f.o & done
[ -n "$3" ] && for f in $root/tests/qdVerifierCore/src/engine/programs/*.cpp; do ccache g++-12 $flags -I$root -c $f -o $dir/p$(basename $f).o & done
wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd $build; g++-12 $dir/*.o -fuse-ld=lld $libraries -o $2
