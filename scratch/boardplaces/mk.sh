#!/bin/bash
# mk.sh OUT: replay with /tmp/bp/src variants
cd /work/boardplaces/build/release
for f in replay PictureEdges OpenGLOutput; do ccache g++-12 -std=c++20 -O2 -w -ffp-contract=off -fopenmp-simd -I/work/boardplaces -c /tmp/bp/src/$f.cpp -o $1.$f.o || exit 1; done
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
g++-12 $1.replay.o $1.PictureEdges.o $1.OpenGLOutput.o -fuse-ld=lld $libraries -lEGL -lGL -lGLU -o $1
