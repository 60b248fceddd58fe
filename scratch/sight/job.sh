#!/usr/bin/env bash
# job.sh: builds /tmp/sg/judgeD (judgeD's jobs, W=1 draws triangles, and own jobs x)
cd /tmp/sg/judgeD; ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I/work/sight -c judge.cpp -o /tmp/sg/jobD.o && g++-12 /tmp/sg/jobD.o -L/tmp/sg/main -l:libqdVerifier.so.1 -lEGL -lGL -lGLU -o /tmp/sg/jobD
