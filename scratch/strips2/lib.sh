#!/bin/bash
# lib.sh NAME
cd /work/strips2; cmake --build --preset release --target qdVerifier -j2 2>&1 | grep -E "error|warning" -A3 | head -30; mkdir -p /tmp/s2/$1; cp -L build/release/libqdVerifier.so.1 /tmp/s2/$1/; date
