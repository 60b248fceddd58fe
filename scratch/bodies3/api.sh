#!/bin/bash
# api.sh MAIN.cpp OUT: links a trial program as api_tests are linked
root=/work/bodies3; build=$root/build/release
g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root -c $1 -o $2.o
t=${3:-api}; l=$(awk "/^build ${t}_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,\"\"); print; exit}" "$build/build.ninja" | sed "s|[^ ]*gtest_main[^ ]*||;s|[^ ]*gmock_main[^ ]*||")
cd $build; g++-12 $2.o -fuse-ld=lld $l -o $2 -lpthread
