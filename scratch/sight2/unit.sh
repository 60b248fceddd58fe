#!/bin/bash
# unit.sh: only the tests of VisibleLines, with this tree's class, in seconds
cd /work/sight2; f="-std=c++20 -O1 -w -ffp-contract=off -I/work/sight2"
g++-12 $f -c tests/qdVerifierCore/src/rendering/VisibleLines.cpp -o /tmp/sight2/u1.o; g++-12 $f -c qdVerifierCore/src/rendering/VisibleLines.cpp -o /tmp/sight2/u2.o
l=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build/release/build.ninja)
cd build/release; g++-12 /tmp/sight2/u1.o /tmp/sight2/u2.o -fuse-ld=lld -Wl,-z,muldefs $l -lEGL -lGL -lGLU -lgtest -lgtest_main -o /tmp/sight2/u && /tmp/sight2/u
