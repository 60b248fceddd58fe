#!/bin/bash
# mk.sh OUT SOURCE...: short fiveAxes benchmark with these sources compiled instead of those of the library
o=$1; shift; root=/work/flatswing; mkdir -p /tmp/b/$o /tmp/fl/ov/$o; rm -f /tmp/fl/ov/$o/*.o; cd $root/build/release
[ -e /tmp/fl/commands ] || ninja -t commands libSolidIntersection.a libnails.a > /tmp/fl/commands
for f in "$@"; do b=$(basename $f .cpp); s=$(grep -oP -- "-c $root/\K\S*/$b\.cpp" /tmp/fl/commands | head -1); [[ $f == /* ]] || f=$root/$s
 flags=$(grep -m1 -- "/$s" /tmp/fl/commands | grep -oP -- 'g\+\+\S* \K.*(?= -o )' | sed 's/-M[DTF]*\( \S*\.[od]\)\?//g')
 (ccache g++-12 $flags -I$root $FL -c $f -o /tmp/fl/ov/$o/$b.o || echo failed $f) & done; wait
for p in ${P:-fiveAxes}; do [ -e /tmp/fl/$p.o ] || ccache g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I/tmp/b/src -I$root -c /tmp/b/src/benchmarks/engine/$p.cpp -o /tmp/fl/$p.o
libs=$(awk -v n="build ${p}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
(cd ${LIBS:-$root/build/release}; g++-12 /tmp/fl/$p.o $(ls /tmp/fl/ov/$o/*.o 2>/dev/null) -fuse-ld=lld -Wl,--allow-multiple-definition $libs -o /tmp/b/$o/${p}_benchmark); done
