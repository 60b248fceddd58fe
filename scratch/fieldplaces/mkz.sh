# mk.sh SRC OUT: replay with that copy of rendering
set -e
B=/work/fieldplaces/build/release; inc="-I$1 $(for d in rendering stockmesh triangulation workpiece SolidIntersection nails tooltraces bodies qdVerifierUtil cadio tools meshes geometry2d qdVerifierGeom qdverifiermath foundation platform settings history intersection turning state; do echo -I$B/roots/$d; done)"
mkdir -p $2.o; for f in /tmp/fp/replayz.cpp $1/qdVerifierCore/src/rendering/{PictureEdges,OpenGLOutput}.cpp; do ccache g++-12 $inc -O3 -w -ffp-contract=off -fopenmp-simd -std=c++20 -c $f -o $2.o/$(basename $f).o; done
cd $B; libs=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
libs=$(for l in $libs; do case $l in lib*.a) [ -f $l ] && echo $l;; *) echo $l;; esac; done | tr '\n' ' ')
g++-12 $2.o/*.o -fuse-ld=lld $libs -lEGL -lGL -lGLU -o $2
