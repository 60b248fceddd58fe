#!/bin/bash
# b.sh NAME: builds and puts the library into /tmp/lead/t2NAME
cd /work/threads2; export CMAKE_BUILD_PARALLEL_LEVEL=2
cmake --build --preset release --target qdVerifier > /tmp/t2/b.log 2>&1 || { grep -A4 error /tmp/t2/b.log | head -30; exit 1; }
mkdir -p /tmp/lead/t2$1; cp build/release/libqdVerifier.so.1.0.0 /tmp/lead/t2$1/libqdVerifier.so.1; ls -l /tmp/lead/t2$1
