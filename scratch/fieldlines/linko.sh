# linko.sh EDGES.cpp OUT: replay with another PictureEdges.cpp
cd /work/fieldlines/build/release; inc=$(grep -o '\-I[^ ]*' compile_commands.json 2>/dev/null | sort -u | head -1)
g++-12 $(for d in rendering stockmesh triangulation workpiece SolidIntersection nails tooltraces bodies qdVerifierUtil cadio tools meshes geometry2d qdVerifierGeom qdverifiermath foundation platform settings history intersection turning state; do echo -I/work/fieldlines/build/release/roots/$d; done) -O3 -g1 -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -ffp-contract=off -fopenmp-simd -std=c++20 -c $1 -o $2.edges.o
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
g++-12 /tmp/fl/replay.o $2.edges.o -fuse-ld=lld $libraries -lEGL -lGL -lGLU -o $2
