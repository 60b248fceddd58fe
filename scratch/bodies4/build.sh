#!/bin/bash
# build.sh: judge, thin, cuts with the worktree's changed sources
cd /work/bodies4; export CMAKE_BUILD_PARALLEL_LEVEL=3
cmake --build --preset release --target engine_tests api_tests triangulation_tests > /tmp/b4.build 2>&1 || { grep -A5 error /tmp/b4.build | head -30; exit 1; }
cd /work/desk/bodies4
./q.sh /work/desk/judge/judge.cpp /tmp/b4.judge & ./q.sh /work/desk/bodies3/thin.cpp /tmp/b4.thin & wait
