cd /work/threads2; export CMAKE_BUILD_PARALLEL_LEVEL=2; cmake --build --preset release --target api_tests > /tmp/t2/bt.log 2>&1 || grep error /tmp/t2/bt.log
f=$(find build/release -maxdepth 2 -name api_tests -type f | head -1); $f --gtest_filter="RenderedBoards*Thread*" 2>&1 | grep -E "FAILED|actual|PASSED"
