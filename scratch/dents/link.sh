#!/usr/bin/env bash
# link.sh SOURCE OUT [ROOT]: SOURCE (replay, clock) with the drawing code of ROOT (default the worktree), compiled here, before the release build's libraries
set -e
root=${3:-/work/dents}; build=/work/dents/build/release
f="-std=c++20 -O2 -w -ffp-contract=off -I$root -I/work/dents"
ccache g++-12 $f -c /work/desk/sight/$1.cpp -o "$2.o"
own=()
for s in OpenGLOutput VisibleLines; do ccache g++-12 $f -c $root/qdVerifierCore/src/rendering/$s.cpp -o "$2.$s.o"; own+=("$2.$s.o"); done
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$2.o" "${own[@]}" -fuse-ld=lld -Wl,-z,muldefs $libraries -lEGL -lGL -lGLU -o "$2"; rm -f $2.*o
