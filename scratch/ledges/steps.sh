#!/bin/bash
# steps.sh OUT: program with the jobs of steps.inc (library as in ../judgeXb/build)
cd /work/desk/judgeXb; t=$(mktemp -d); sed -e 's#"boards.inc"#"/work/desk/ledges/steps.inc"#' -e '/single.inc/d' judge.cpp > $t/judge.cpp
ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I/work/main -I. -c $t/judge.cpp -o $1.o && g++-12 $1.o /tmp/lead/z6/libqdVerifier.so.1 -Wl,-rpath,/tmp/lead/z6 -lEGL -lGL -lGLU -o $1; rm -r $t
