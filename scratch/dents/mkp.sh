#!/bin/bash
# mk.sh PROGRAM.cpp OUT [PictureLines.cpp [PictureEdges.cpp]]: links against the worktree's libraries
b=/work/dents/build/release; cd /work/dents; R=qdVerifierCore/src/rendering
f="-std=c++20 -O2 -w -ffp-contract=off -I/work/dents"
l=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' $b/build.ninja)
ccache g++-12 $f -c $1 -o $2.o; o=$2.o
for s in $3 $4; do ccache g++-12 $f -c $s -o $2.$(basename $s).o; o="$o $2.$(basename $s).o"; done
cd $b; g++-12 $o -fuse-ld=lld -Wl,-z,muldefs $l -lEGL -lGL -lGLU -o $2
