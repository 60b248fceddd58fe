#!/bin/bash
# P="restorePoints pocket" mk.sh OUT SOURCE...: short benchmarks in /tmp/b/OUT with these sources of the worktree compiled instead of those of the built libraries
o=$1; shift; root=/work/volumes; mkdir -p /tmp/b/$o /tmp/vol/ov/$o; rm -f /tmp/vol/ov/$o/*.o; cd $root/build/release
ninja -t commands libqdVerifier.so > /tmp/vol/commands 2>/dev/null || ninja -t commands finishingPath_benchmark > /tmp/vol/commands
for s in "$@"; do b=$(basename $s .cpp)
 flags=$(grep -m1 -- "/$s" /tmp/vol/commands | grep -oP -- 'g\+\+\S* \K.*(?= -o )' | sed 's/-M[DTF]*\( \S*\.[od]\)\?//g')
 (ccache g++-12 $D -I/tmp/vol/o $flags -c $([ -e /tmp/vol/o/$s ] && echo /tmp/vol/o/$s || echo $root/$s) -o /tmp/vol/ov/$o/$b.o || echo failed $s) & while [ $(jobs -r | wc -l) -ge 3 ]; do sleep 0.1; done; done; wait
for p in ${P:-restorePoints}; do
 [ -e /tmp/vol/$p.o ] || ccache g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I/tmp/b/src -I$root -c /tmp/b/src/benchmarks/*/$p.cpp -o /tmp/vol/$p.o
libs=$(awk -v n="build ${p}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
g++-12 /tmp/vol/$p.o $(ls /tmp/vol/ov/$o/*.o 2>/dev/null) -fuse-ld=lld -Wl,--allow-multiple-definition $libs -o /tmp/b/$o/${p}_benchmark; done
