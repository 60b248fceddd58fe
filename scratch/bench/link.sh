#!/usr/bin/env bash
# link.sh WORKTREE PROGRAM.cpp OUT: links one program against that worktree's release build, as its benchmarks are
set -e; shopt -s extglob
root=$(cd "$1" && pwd); build=$root/build/release; object=$(mktemp --suffix=.o); trap 'rm -f $object' EXIT
ccache g++-12 -std=c++20 -O2 -ffp-contract=off -I"$root" -c "$2" -o "$object"
libraries=$(awk '/^build pictures_benchmark:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$object" -fuse-ld=lld ${libraries//*([^ ])libbenchmark*([^ ])/} -o "$3"
