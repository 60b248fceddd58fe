#!/bin/bash
# bf.sh Tf job|prog : fork program
d=/work/desk/judge$1; sed "s#\"main.inc\"#\"/tmp/tp/main.inc\"#" $d/judge.cpp > $d/.tp.cpp
sed -i '1i #include <sys/wait.h>\n#include <unistd.h>\n#include <filesystem>' $d/.tp.cpp
ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I/work/tips -c $d/.tp.cpp -o /tmp/tp/$1.o && tail -c 5 /tmp/tp/main.inc >/dev/null
g++-12 /tmp/tp/$1.o /work/tips/build/release/libqdVerifier.so.1 -Wl,-rpath,/work/tips/build/release -lEGL -lGL -lGLU -o /tmp/tp/p$1; rm -f $d/.tp.cpp
