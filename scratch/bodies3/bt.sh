#!/bin/bash
# bt.sh [V…]: builds, then the tests that show surfaces for each V
cd /work/bodies3; export CMAKE_BUILD_PARALLEL_LEVEL=3
cmake --build --preset release --target api_tests triangulation_tests stockmesh_tests chunks_tests offsetter_tests rendering_tests engine_tests > /tmp/b3.build 2>&1 || { grep -A5 error /tmp/b3.build | head -30; exit 1; }
unset V; for v in "$@"; do echo "== V=$v"; V=$v /work/desk/bodies3/t.sh; done
