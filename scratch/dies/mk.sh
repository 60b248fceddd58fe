#!/bin/bash
# mk.sh PictureLines.cpp OUT [flags]: replay program (see ../strokes) with the headers of SRC
r=${BUILD:-/work/lead/build/release}; s=${SRC:-/work/main}; S=$1; o=$2; shift 2
inc=$(for d in rendering stockmesh triangulation workpiece SolidIntersection nails tooltraces bodies qdVerifierUtil cadio tools meshes geometry2d qdVerifierGeom qdverifiermath foundation platform settings names history intersection turning state; do echo -I$r/roots/$d; done)
g++-12 -I$s $inc -O2 -std=c++20 -ffp-contract=off -w "$@" -o $o ${REPLAY:-/work/desk/strokes/replay.cpp} $S $s/qdVerifierCore/src/rendering/PictureEdges.cpp $r/libsettings.a $r/libfoundation.a $r/libplatform.a $r/libqdverifiermath.a $r/libsettings.a $r/libfoundation.a $r/libplatform.a -lpthread 2>&1 | head -20
