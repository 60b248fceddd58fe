#!/bin/bash
# build.sh SOURCE OUT [LIBDIR]: host against /work/holes; run it with LD_LIBRARY_PATH=LIBDIR, so that one host measures several builds
mkdir -p /tmp/holes.lib; ln -sf ${3:-/work/holes/build/release}/libqdVerifier.so.1 /tmp/holes.lib/libqdVerifier.so
g++-12 -std=c++20 -O1 -g1 -w -ffp-contract=off -I/work/holes -I. $1 -L/tmp/holes.lib -lqdVerifier -o $2
