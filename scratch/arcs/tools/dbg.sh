#!/bin/bash
# dbg.sh: d/ThreadOutline.cpp of the worktree's with prints
cd /tmp/ar; mkdir -p src/qdVerifierCore/src/triangulation/outline; cp /work/arcs/qdVerifierCore/src/triangulation/outline/*.cpp src/qdVerifierCore/src/triangulation/outline/; cp /work/arcs/qdVerifierCore/src/triangulation/*.cpp src/qdVerifierCore/src/triangulation/
python3 dbg.py
