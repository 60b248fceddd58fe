#!/bin/bash
export CMAKE_BUILD_PARALLEL_LEVEL=2
cd /work/boardcolours && cmake --build --preset release --target qdVerifier 2>&1 | grep -E "error|warning|FAILED" | head -20
mkdir -p /tmp/lead/$1 && cp build/release/libqdVerifier.so.1.0.0 /tmp/lead/$1/libqdVerifier.so.1.new && mv /tmp/lead/$1/libqdVerifier.so.1.new /tmp/lead/$1/libqdVerifier.so.1
