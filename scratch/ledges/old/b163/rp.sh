#!/bin/bash
# rp.sh PictureLines.cpp OUT: replay program
r=/work/ledges/build/release
inc=$(for d in rendering stockmesh triangulation workpiece SolidIntersection nails tooltraces bodies qdVerifierUtil cadio tools meshes geometry2d qdVerifierGeom qdverifiermath foundation platform settings names history intersection turning state; do echo -I$r/roots/$d; done)
g++-12 $INC $inc -I$r/roots/rendering -O2 -std=c++20 -ffp-contract=off -w -o $2 /work/desk/strokes/replay.cpp /work/ledges/qdVerifierCore/src/rendering/PictureEdges.cpp $1 $r/libsettings.a $r/libfoundation.a $r/libplatform.a $r/libqdverifiermath.a $r/libsettings.a $r/libfoundation.a $r/libplatform.a -lpthread
