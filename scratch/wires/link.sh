#!/usr/bin/env bash
# link.sh OUT DRAW.cpp [SOURCE...]: the judge of random programs on programs drawn by DrawWires.cpp or DrawThinWires.cpp,
# with sources compiled anew in place of the libraries' (OldWireCutting.cpp: as it was). ROOT: the worktree
set -e
root=${ROOT:-/work/wires}; build=$root/build/release; out=$1; draw=$2; shift 2; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
flags="-std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off ${OVERLAY:+-I$OVERLAY} -I$root"
for f in ${MAIN:-/work/desk/judge/judge.cpp} $draw $(ls $root/tests/qdVerifierCore/src/engine/programs/*.cpp | grep -v DrawProgram.cpp) "$@"; do
  ccache g++-12 $flags -c $f -o $dir/$(basename $f).o &
done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd $build; g++-12 $dir/*.o -fuse-ld=lld $libraries -o "$out"
