#!/bin/bash
# go2.sh NAME JOB...: builds the worktree, library ar-NAME with dumps, saves pictures in s.NAME
n=$1; shift; cd /work/arcs; export CMAKE_BUILD_PARALLEL_LEVEL=2; cmake --build --preset release --target qdVerifier -j2 2>&1 | grep -E "error|warning:|FAILED" ; cd /tmp/ar; ./mk.sh $n d/OpenGLOutput.cpp >/dev/null; [ $# = 0 ] || ./save.sh ar-$n s.$n "$@"
