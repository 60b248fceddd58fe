#!/bin/bash
# build.sh WORKTREE SOURCE OUT: links a host with the shared library of a worktree
g++-12 -std=c++20 -O1 -g1 -w -fopenmp -ffp-contract=off -I/work/shared/faults/waits -I$1 $2 -L$1/build/release -lqdVerifier -Wl,-rpath,$1/build/release -lEGL -lGL -lGLU -o $3
