#!/bin/bash
# mk.sh JUDGE: program qJUDGE that cuts once and draws with several settings
j=$1; s=/tmp/gaps/src$j; mkdir -p $s; cp /work/desk/judge$j/*.inc /work/desk/judge$j/judge.cpp $s/
grep -q 'include "main.inc"' $s/judge.cpp || echo "no main.inc $j"
cp /work/desk/oneedge/main.fork.inc $s/main.inc
(echo '#include <filesystem>'; echo '#include <sys/wait.h>'; echo '#include <unistd.h>'; cat $s/judge.cpp) > $s/j.cpp
ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I/work/gaps -c $s/j.cpp -o /tmp/gaps/q$j.o &&
g++-12 /tmp/gaps/q$j.o /tmp/gaps/lib.old/libqdVerifier.so.1 -Wl,-rpath,/tmp/gaps/lib.old -lEGL -lGL -lGLU -o /tmp/gaps/q$j && echo ok $j
