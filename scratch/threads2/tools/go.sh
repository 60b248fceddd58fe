#!/bin/bash
# go.sh NAME JOB...: variant of the worktree with saved pictures in /tmp/th2/s.NAME
cd /tmp/th2; n=$1; shift; W=/work/threads2/qdVerifierCore/src/triangulation; bash mk.sh $n $(cd /work/threads2; git diff f8bbdeb6 --name-only -- '*.cpp' | grep triang | sed 's#^#/work/threads2/#') d/OpenGLOutput.cpp >/dev/null; [ $# = 0 ] || bash save.sh t2-$n s.$n "$@"
