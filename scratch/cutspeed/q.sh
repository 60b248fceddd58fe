#!/bin/bash
# q.sh OUT PROGRAM...: builds what benchmarks need and links them into /tmp/b/OUT
cd /work/cutspeed; export CMAKE_BUILD_PARALLEL_LEVEL=3; o=$1; shift
cmake --build --preset release --target libapi.a libdiagnostics.a liboffsetter.a ${T:-engine_tests nails_tests} 2>&1 | grep -E "error|FAILED|warning" -A5 | head -40
mkdir -p /tmp/b/$o; cd /tmp/b; . ./env.sh; ./link.sh /work/cutspeed $o "$@"
