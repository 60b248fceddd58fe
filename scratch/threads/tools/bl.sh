#!/bin/bash
# bl.sh NAME: builds the worktree and makes two libraries of it: th-NAME (plain) and th-NAMEd (saves pictures)
cd /work/threads; cmake --build --preset release --target qdVerifier -j1 2>&1 | grep -E "error|warning: unused" -A4 | head -30
mkdir -p /tmp/lead/th-$1; cp build/release/libqdVerifier.so.1.0.0 /tmp/lead/th-$1/libqdVerifier.so.1
cd /tmp/thr; bash mk.sh $1d x/qdVerifierCore/src/rendering/OpenGLOutput.cpp 2>&1 | grep -E "error|libqd"
