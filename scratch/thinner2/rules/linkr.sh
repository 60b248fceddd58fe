cd /work/thinner2/build/release
g++-12 -std=c++20 -O2 -w -ffp-contract=off -I/work/thinner2 -c /tmp/YOURS/reps.cpp -o /tmp/YOURS/reps.o
g++-12 -I/work/thinner2 -w -O2 -fPIC -ffp-contract=off -fopenmp-simd -std=c++20 -c $1 -o $2.edges.o
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
g++-12 /tmp/YOURS/reps.o $2.edges.o -fuse-ld=lld $libraries -lEGL -lGL -lGLU -o $2
