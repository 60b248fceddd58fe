#!/usr/bin/env bash
# try.sh NAME: builds /work/glyphs and links /tmp/gly/NAME.{e,f,b}
set -e
cd /work/glyphs; cmake --build build/release -j3 --target qdVerifier 2>&1 | grep -E "error|warning|FAILED" -A5 || true
/work/desk/glyphs/hosts.sh build/release/libqdVerifier.so.1 /tmp/gly/$1
