#!/usr/bin/env bash
# try.sh NAME: builds /work/relief and links /tmp/rel/NAME.{e,f,b}
set -e
cd /work/relief; cmake --build build/release -j3 --target qdVerifier 2>&1 | grep -E "error|warning|FAILED" -A5 || true
/work/desk/relief/hosts.sh build/release/libqdVerifier.so.1 /tmp/rel/$1
