#!/bin/bash
# ov.sh OUT "SOURCES" PROGRAM...: compiles a few changed sources as the build does, and links benchmarks with them before
# the built libraries
o=$1 src=$2; shift 2; root=/work/ballspeed; mkdir -p /tmp/b/$o /tmp/bsov/$o; rm -f /tmp/bsov/$o/*
cd $root/build/release; ninja -t commands libSolidIntersection.a libnails.a > /tmp/bsov/commands.$o
for s in $src; do
 flags=$(grep -m1 -- "/$s" /tmp/bsov/commands.$o | grep -oP -- 'g\+\+\S* \K.*(?= -o )' | sed 's/-M[DTF]*\( \S*\.[od]\)\?//g')
 (g++-12 $flags -c $root/$s -o /tmp/bsov/$o/$(basename $s .cpp).o || echo failed $s) & done; wait
for p in "$@"; do libs=$(awk -v n="build ${p}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
 g++-12 /tmp/b/bs0/$p.o /tmp/bsov/$o/*.o -fuse-ld=lld -Wl,--allow-multiple-definition $libs /work/main/build/release/libfoundation.a /work/main/build/release/libqdVerifierUtil.a -o /tmp/b/$o/${p}_benchmark & done; wait
