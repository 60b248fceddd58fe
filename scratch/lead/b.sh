#!/bin/bash
# b.sh WORKTREE NAME
cd $1; cmake --build --preset release --target qdVerifier -j5 2>&1 | grep -E "error:|Linking" | head; mkdir -p /tmp/lead/$2; cp build/release/libqdVerifier.so.1.0.0 /tmp/lead/$2/libqdVerifier.so.1
