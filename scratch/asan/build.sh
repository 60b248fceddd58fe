#!/usr/bin/env bash
# build.sh SOURCE OUT BUILD SANITIZER...: a small host against a sanitized library
src=$1 out=$2 build=$3 san=$4
ccache g++-12 -std=c++20 -O1 -g1 -w -fopenmp-simd -ffp-contract=off -fsanitize=$san -I${ROOT:-/tmp/asan.tree} -c "$src" -o "$out.o" &&
g++-12 -fsanitize=$san "$out.o" -L$build -lqdVerifier -Wl,-rpath,$build -lEGL -lGL -lGLU -lgtest -pthread -o "$out"
