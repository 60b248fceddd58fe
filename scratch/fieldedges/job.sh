#!/usr/bin/env bash
# job.sh: builds /tmp/fe/judgeD (judgeD's jobs, W=1 draws triangles, and own jobs x)
cd /tmp/fe/judgeD; ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I/work/fieldedges -c judge.cpp -o /tmp/fe/jobD.o && g++-12 /tmp/fe/jobD.o -L/tmp/fe/main -l:libqdVerifier.so.1 -lEGL -lGL -lGLU -o /tmp/fe/jobD
