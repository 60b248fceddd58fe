#!/bin/bash
# quick.sh OUT [changed sources]: the judge against /work/skin3, objects kept in /tmp/skin3.o; JC=1: only chunks of refined parts
out=$1; shift; root=/work/skin3; build=$root/build/release; dir=/tmp/skin3.o; mkdir -p $dir
objects=()
for f in /work/desk/judge/judge.cpp "$@" $root/tests/qdVerifierCore/src/engine/programs/*.cpp; do [[ $JC && $f == */JudgeSurface.cpp ]] && f=/work/desk/skin3/JudgeChunks.cpp
 o=$dir/$(basename "$f").o; objects+=("$o")
 [ "$o" -nt "$f" ] || g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root -c "$f" -o "$o" & done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "${objects[@]}" -fuse-ld=lld -Wl,--allow-multiple-definition $libraries -o "$out"
