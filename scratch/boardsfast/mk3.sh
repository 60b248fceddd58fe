#!/bin/bash
# mk.sh OUT SOURCE...: short fiveAxes benchmark with these sources compiled instead of those of the library
o=$1; shift; root=/work/boardsfasta; mkdir -p /tmp/b/$o /tmp/bf/ffa/ov/$o; rm -f /tmp/bf/ffa/ov/$o/*.o; cd $root/build/release
[ -e /tmp/bf/ffa/commands ] || ninja -t commands libSolidIntersection.a libnails.a > /tmp/bf/ffa/commands
for f in "$@"; do b=$(basename $f .cpp); b=${b/15/}; s=$(grep -oP -- "-c $root/\K\S*/$b\.cpp" /tmp/bf/ffa/commands | head -1); [[ $f == /* ]] || f=$root/$s
 flags=$(grep -m1 -- "/$s" /tmp/bf/ffa/commands | grep -oP -- 'g\+\+\S* \K.*(?= -o )' | sed 's/-M[DTF]*\( \S*\.[od]\)\?//g')
 (ccache g++-12 $PRE $flags -I$root $FL -c $f -o /tmp/bf/ffa/ov/$o/$b.o || echo failed $f) & done; wait
for p in ${P:-fiveAxes}; do [ -e /tmp/bf/ffa/$p.o ] || ccache g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I/tmp/b/src -I$root -c /tmp/b/src/benchmarks/*/$p.cpp -o /tmp/bf/ffa/$p.o
libs=$(awk -v n="build ${p}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
(cd ${LIBS:-$root/build/release}; g++-12 /tmp/bf/ffa/$p.o $(ls /tmp/bf/ffa/ov/$o/*.o 2>/dev/null) -fuse-ld=lld -Wl,--allow-multiple-definition $libs -o /tmp/b/$o/${p}_benchmark); done
