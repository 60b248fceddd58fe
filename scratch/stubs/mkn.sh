#!/bin/bash
# mkn.sh SOURCE OUT: links a program with the worktree's chooser of lines
r=/work/stubs/build/release
inc=$(for d in rendering stockmesh triangulation workpiece SolidIntersection nails tooltraces bodies qdVerifierUtil cadio tools meshes geometry2d qdVerifierGeom qdverifiermath foundation platform settings names history intersection turning state; do echo -I$r/roots/$d; done)
s=$1; o=$2; shift 2; R=${R:-/work/stubs/qdVerifierCore/src/rendering}
g++-12 $inc -O2 -std=c++20 -ffp-contract=off -w "$@" -o $o $s $R/PictureEdges.cpp $R/PictureLines.cpp $r/libsettings.a $r/libfoundation.a $r/libplatform.a $r/libqdverifiermath.a $r/libsettings.a $r/libfoundation.a $r/libplatform.a -lpthread
