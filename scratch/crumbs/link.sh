#!/usr/bin/env bash
# link.sh OUT [ROOT]: replay with the drawing code of ROOT (default the worktree) before the release build's libraries
set -e
root=${2:-/work/crumbs}; build=/work/crumbs/build/release
f="-std=c++20 -O2 -w -ffp-contract=off -I$root -I/work/crumbs"
ccache g++-12 $f -c /work/desk/crumbs/replay.cpp -o "$1.o"
own=()
for s in OpenGLOutput VisibleLines; do ccache g++-12 $f -c $root/qdVerifierCore/src/rendering/$s.cpp -o "$1.$s.o"; own+=("$1.$s.o"); done
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
echo $libraries | tr ' ' '\n' | head -3
cd "$build"; g++-12 "$1.o" "${own[@]}" -fuse-ld=lld -Wl,-z,muldefs $libraries -lEGL -lGL -lGLU -o "$1"; rm -f $1.*o
