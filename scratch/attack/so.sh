#!/bin/bash
# so.sh SOURCE OUT TREE: a host against that tree's release library
g++-12 -std=c++20 -O1 -g1 -w -fopenmp -ffp-contract=off -I/work/shared/faults/shop -I$3 $1 -L$3/build/release -lqdVerifier -Wl,-rpath,$3/build/release -lz -lbz2 -lEGL -lGL -lGLU -o $2
