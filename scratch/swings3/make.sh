#!/usr/bin/env bash
# make.sh DIR SOURCE...: benchmark, nails and one with these sources of DIR compiled anew
set -e
d=/tmp/sw3/$1; shift; build=/work/swings3/build/release
flags='-O2 -g1 -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -ffp-contract=off -fopenmp-simd -std=c++20 -O3 -fno-math-errno -fno-trapping-math'
objs=; pids=
for s in "$@"; do g++-12 $flags -I$d -I/work/swings3 -Wall -Wextra -Wno-unused-parameter -c $d/qdVerifierCore/SolidIntersection/src/swept/$s.cpp -o $d/$s.o & pids="$pids $!"; objs="$objs $d/$s.o"; done; for p in $pids; do wait $p; done
lib() { awk -v n="build $1:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja"; }
cd $build
mkdir -p /tmp/b/s3$(basename $d)
g++-12 /tmp/sw3/fiveAxes.o $objs -fuse-ld=lld $(lib fiveAxes_benchmark) -o /tmp/b/s3$(basename $d)/fiveAxes_benchmark &
g++-12 /tmp/sw3/nails.o $objs /tmp/sw3/p.Program.o /tmp/sw3/p.Nail.o -fuse-ld=lld $(lib engine_tests) -o $d/nails &
wait
