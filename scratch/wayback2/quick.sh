#!/usr/bin/env bash
# quick.sh ROOTOFSOURCES OUT [SOURCE...]: nails/forms with swept sources compiled anew
set -e
root=$1; out=$2; shift 2; mkdir -p $out; build=/work/wayback2/build/release
flags='-O2 -g1 -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -ffp-contract=off -fopenmp-simd -std=c++20 -O3 -fno-math-errno -fno-trapping-math'
objs=
for s in "$@"; do g++-12 $flags -I$root -I/work/wayback2 -w -c $root/qdVerifierCore/SolidIntersection/src/swept/$s.cpp -o $out/$s.o & objs="$objs $out/$s.o"; done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd $build; g++-12 ${MAIN:-/tmp/wb2/nails.o} $objs /tmp/wb2/p.Program.o /tmp/wb2/p.Nail.o -fuse-ld=lld $libraries -o $out/${NAME:-nails}
