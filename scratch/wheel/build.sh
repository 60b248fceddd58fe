#!/bin/bash
# build.sh WORKTREE SOURCE OUT: a host of the shop faults against a worktree's library
b=$1/build/release
g++-12 -std=c++20 -O1 -g1 -w -fopenmp -ffp-contract=off -I/work/shared/faults/shop -I$1 $2 -L$b -lqdVerifier -Wl,-rpath,$b -lEGL -lGL -lGLU -o $3
