#!/bin/bash
# mkr.sh OUT PictureLines.cpp [PictureEdges.cpp]
r=/work/creases/build/release; l=$2; e=${3:-/work/creases/qdVerifierCore/src/rendering/PictureEdges.cpp}
ccache g++-12 -I/work/creases -O2 -std=c++20 -ffp-contract=off -w -iquote /work/creases -c $l -o $1.l.o && ccache g++-12 -I/work/creases -O2 -std=c++20 -ffp-contract=off -w -c $e -o $1.e.o && ccache g++-12 -I/work/creases -O2 -std=c++20 -ffp-contract=off -w -c ${MAIN:-/work/desk/strokes/replay.cpp} -o $1.m.o &&
g++-12 -o $1 $1.m.o $1.l.o $1.e.o -L$r -Wl,-z,muldefs $r/libsettings.a $r/libfoundation.a $r/libplatform.a $r/libqdverifiermath.a $r/libsettings.a $r/libfoundation.a $r/libplatform.a -lpthread; rm -f $1.?.o
