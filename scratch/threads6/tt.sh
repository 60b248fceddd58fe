#!/bin/bash
# tt.sh: RenderedBoards tests, two processes
cd /work/threads6; export CMAKE_BUILD_PARALLEL_LEVEL=2; cmake --build --preset release --target api_tests > /tmp/t6/tests.log 2>&1 || exit 1
T=build/release/api_tests; ulimit -v 6000000
GTEST_TOTAL_SHARDS=2 GTEST_SHARD_INDEX=0 $T --gtest_filter='RenderedBoards*:RenderedSurf*' > /tmp/t6/ra.txt 2>&1 & GTEST_TOTAL_SHARDS=2 GTEST_SHARD_INDEX=1 $T --gtest_filter='RenderedBoards*:RenderedSurf*' > /tmp/t6/rb.txt 2>&1; wait
grep -h -E "PASSED" /tmp/t6/r?.txt; grep -h  -A3 Failure /tmp/t6/r?.txt | head -80
