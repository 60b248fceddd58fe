#!/bin/bash
# link.sh WORKTREE OUT: the program fuzz with that build's library (LD_PRELOAD takes others)
g++-12 -std=c++20 -O1 -g1 -w -fopenmp-simd -ffp-contract=off -I$1 $(dirname $0)/fuzz.cpp $1/build/release/libqdVerifier.so -Wl,-rpath,$1/build/release -o $2
