#!/bin/bash
# q.sh OUT [changed sources…]: today's judge with DUMP=folder against $ROOT (/work/skin2); keeps its objects in OUT.o
out=$1; shift; root=${ROOT:-/work/skin2}; build=$root/build/release; dir=/tmp/skin2.o; mkdir -p $dir
python3 /work/desk/skin2/dumpjudge.py $root/tests/qdVerifierCore/src/engine/programs/JudgeSurface.cpp $dir/new.cpp || exit 1
cmp -s $dir/new.cpp $dir/JudgeDump.cpp || cp $dir/new.cpp $dir/JudgeDump.cpp
extra=()
for f in ${MAIN:-/work/desk/judge/judge.cpp} $dir/JudgeDump.cpp "$@" $(ls "$root"/tests/qdVerifierCore/src/engine/programs/*.cpp | grep -v JudgeSurface); do
 o=$dir/$(basename "$f").o; objects+=("$o")
 [ "$o" -nt "$f" ] || g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root -c "$f" -o "$o" & done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "${objects[@]}" -fuse-ld=lld -Wl,--allow-multiple-definition $libraries -o "$out"
