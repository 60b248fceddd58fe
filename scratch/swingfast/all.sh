#!/bin/bash
# all.sh OUT "FLAGS": srcs (+2) all with these flags after their own
o=$1; extra=$2; root=/work/swingfast; mkdir -p /tmp/b/$o /tmp/sf/ov/$o; rm -f /tmp/sf/ov/$o/*
cd $root/build/release
for s in $(cat /tmp/sf/srcs) $(cat /tmp/sf/srcs2) qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.cpp; do
 flags=$(grep -m1 -- "/$s" /tmp/sf/commands | grep -oP -- 'g\+\+\S* \K.*(?= -o )' | sed 's/-M[DTF]*\( \S*\.[od]\)\?//g')
 (ccache g++-12 $flags $extra -c $root/$s -o /tmp/sf/ov/$o/$(basename $s .cpp).o || echo failed $s) & done; wait
for p in fiveAxes; do libs=$(awk -v n="build ${p}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
 (cd /tmp/sf/lib; g++-12 /tmp/b/sf0/$p.o /tmp/sf/ov/$o/*.o -fuse-ld=lld -Wl,--allow-multiple-definition $libs -o /tmp/b/$o/${p}_benchmark) & done; wait
