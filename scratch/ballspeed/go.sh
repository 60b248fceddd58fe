#!/bin/bash
# go.sh OUT [PROGRAM...]: builds what the benchmarks need and links them into /tmp/b/OUT
cd /work/ballspeed; export CMAKE_BUILD_PARALLEL_LEVEL=4; o=$1; shift
P=${*:-fiveAxes finishingPath tiltedTools followedCuts turning nails pocket}
cmake --build --preset release --target $(printf '%s_benchmark ' $P) 2>&1 | grep -E "error|FAILED|warning" -A5 | head -40
mkdir -p /tmp/b/$o; cd /tmp/b; . ./env.sh; for p in $P; do ./link.sh /work/ballspeed $o $p & done; wait
