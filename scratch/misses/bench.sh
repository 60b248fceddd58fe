#!/usr/bin/env bash
# bench.sh WORKTREE PROGRAM OUT [SOURCES.cpp...]: the short benchmark PROGRAM, with these sources compiled anew from a copy of the tree in $FROM
set -e
root=$1; name=$2; out=$(realpath -m $3); shift 3; build=$root/build/release; dir=$(mktemp -d); trap 'rm -rf $dir' EXIT; from=${FROM:-$root}
flags='-O2 -g1 -fPIC -fvisibility=hidden -fvisibility-inlines-hidden -ffp-contract=off -fopenmp-simd -std=c++20 -O3 -fno-math-errno -fno-trapping-math'
for s in "$@"; do ccache g++-12 $flags -I$from -I$root -w -c $from/$s -o $dir/$(basename $s).o & done
src=$(find /tmp/b/src/benchmarks -name $name.cpp); [ -n "$src" ] || src=$(find $root/benchmarks -name $name.cpp)
ccache g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I/tmp/b/src -I$root -c $src -o $dir/main.o & wait
libraries=$(awk -v n="build ${name}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
mkdir -p $(dirname $out); cd $build; g++-12 $dir/*.o -fuse-ld=lld $libraries -o $out
