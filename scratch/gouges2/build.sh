#!/bin/bash
# build.sh SOURCE OUT [LIBDIR]: host against the worktree's headers and a library
L=${3:-/work/gouges2/build/release}
mkdir -p /tmp/gouges2.lib; ln -sf $L/libqdVerifier.so.1 /tmp/gouges2.lib/libqdVerifier.so
g++-12 -std=c++20 -O1 -g1 -w -ffp-contract=off -I/work/gouges2 -I. $1 -L/tmp/gouges2.lib -lqdVerifier -Wl,-rpath,$L -o $2
