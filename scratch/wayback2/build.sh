#!/usr/bin/env bash
# build.sh WORKTREE OUTDIR: the engine and its tests, and then the programs that show ways back
set -e
export CMAKE_BUILD_PARALLEL_LEVEL=3; cd $1; mkdir -p $2
cmake --build --preset release --target engine_tests SolidIntersection_tests qdVerifier 2>&1 | grep -E "error|warning|FAILED" | head -30 || true
build=$1/build/release
g() { ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$1 "${@:2}"; }
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
p=$1/tests/qdVerifierCore/src/engine/programs
for f in Program Nail; do g $1 -c $p/$f.cpp -o $2/p.$f.o; done
g $1 -c /work/desk/wayback/back.cpp -o $2/nails.o; g $1 -c /work/desk/breaker/forms/back.cpp -o $2/forms.o
cd $build
g++-12 $2/nails.o $2/p.Program.o $2/p.Nail.o -fuse-ld=lld $libraries -o $2/nails
g++-12 $2/forms.o $2/p.Program.o $2/p.Nail.o -fuse-ld=lld -L$build -lqdVerifier -Wl,-rpath,$build $libraries -o $2/forms 2>&1 | head -5 || true
