#!/usr/bin/env bash
# try.sh NAME: builds /work/ridges and links /tmp/rdg/NAME.{e,f,b}
set -e
cd /work/ridges; cmake --build build/release -j3 --target qdVerifier 2>&1 | grep -E "error|warning|FAILED" -A5 || true
/work/desk/ridges/hosts.sh build/release/libqdVerifier.so.1 /tmp/rdg/$1
