#!/bin/bash
# mk.sh NAME: library of /work/threads as it is built now, and a program for each gallery
mkdir -p /tmp/threads/$1.lib; cmake --build /work/threads/build/release -j3 --target qdVerifier 2>&1 | grep -E "error|warning|Linking CXX shared|no work" ; cp -L /work/threads/build/release/libqdVerifier.so.1 /tmp/threads/$1.lib/
for o in /tmp/threads/obj/*.o; do j=$(basename $o .o); [ -e /tmp/threads/$1$j ] || g++-12 $o /tmp/threads/$1.lib/libqdVerifier.so.1 -Wl,-rpath,/tmp/threads/$1.lib -lEGL -lGL -lGLU -o /tmp/threads/$1$j; done
