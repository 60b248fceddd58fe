#!/bin/bash
# dbg.sh: d/ThreadOutline.cpp of the worktree's with prints
cd /tmp/th2; mkdir -p src/qdVerifierCore/src/triangulation/outline; cp /work/threads2/qdVerifierCore/src/triangulation/outline/*.cpp src/qdVerifierCore/src/triangulation/outline/; cp /work/threads2/qdVerifierCore/src/triangulation/*.cpp src/qdVerifierCore/src/triangulation/
sed 's#/tmp/thr/#/tmp/th2/#g' /work/desk/threads/tools/dbg.py | awk '/SmoothBorders/{exit} {print}' > dbg.py; python3 dbg.py
