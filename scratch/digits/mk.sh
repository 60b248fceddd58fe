#!/bin/bash
# mk.sh SOURCE OUT [flags]: replay program with this PictureEdges.cpp
r=/work/digits/build/release
inc=$(for d in rendering stockmesh triangulation workpiece SolidIntersection nails tooltraces bodies qdVerifierUtil cadio tools meshes geometry2d qdVerifierGeom qdverifiermath foundation platform settings names history intersection turning state; do echo -I$r/roots/$d; done)
s=$1; o=$2; shift 2
ccache g++-12 -I/work/digits $inc -O2 -std=c++20 -ffp-contract=off -w "$@" -o $o /work/desk/strokes/replay.cpp $s $r/libsettings.a $r/libfoundation.a $r/libplatform.a $r/libqdverifiermath.a $r/libsettings.a $r/libfoundation.a $r/libplatform.a -lpthread ${LIBS} 2>&1 | head -40
