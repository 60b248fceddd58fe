#!/bin/bash
# mk.sh NAME: programs NAME{L,K,J,H,G} with the library in NAME.lib
cd /tmp/sides
for J in L K J H G; do
 [ -f obj$J.o ] || ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I/work/sides -c /work/desk/judge$J/judge.cpp -o obj$J.o
 g++-12 obj$J.o $1.lib/libqdVerifier.so.1 -Wl,-rpath,/tmp/sides/$1.lib -lEGL -lGL -lGLU -o $1$J
done
