#!/usr/bin/env bash
# make.sh WORKTREE OUT [TOLERANCE]: the judge of random programs, with form mills (tangent arcs, radii up to 1000)
set -e
here=$(cd "$(dirname "$0")" && pwd); root=$(cd "$1" && pwd); build=$root/build/release; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT
p=tests/qdVerifierCore/src/engine/programs; over=$dir/over/$p; mkdir -p "$over"
sed "s/^constexpr double kTolerance = 0.1;/constexpr double kTolerance = ${3:-0.1};/" "$root/$p/Program.h" > "$over/Program.h"
sed "s/kAccuracy = 0.01;/kAccuracy = ${ACCURACY:-0.01};/" "$root/$p/Mill.h" > "$over/Mill.h"
python3 - "$root/$p/DrawProgram.cpp" "$here/DrawMill.inc" > "$dir/DrawProgram.cpp" <<'P'
import sys
t=open(sys.argv[1]).read(); a=t.index('    Mill DrawMill()'); b=t.index('    /// What lies askew turns as a whole')
print(t[:a]+open(sys.argv[2]).read()+'\n'+t[b:])
P
flags="-std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$dir/over -I$root"
for f in /work/desk/judge/judge.cpp "$dir/DrawProgram.cpp" "$root"/$p/[!D]*.cpp; do
  g++-12 $flags -c "$f" -o "$dir/$(basename "$f").o" &
done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$dir"/*.o -fuse-ld=lld $libraries -o "$2"
