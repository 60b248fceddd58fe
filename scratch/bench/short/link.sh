#!/usr/bin/env bash
# link.sh ROOT OUTDIR [PROGRAM...]
set -e; shopt -s extglob
root=$(cd "$1" && pwd); out=$(cd "$2" && pwd); shift 2
one() {
  source=$1; name=$(basename $source .cpp); build=$root/build/release
  [[ $root == *old* && -d /tmp/b/src-old ]] && [ -e ${source/src/src-old} ] && source=${source/src/src-old}
  dir=/tmp/b/src; [[ $source == *src-old* ]] && dir=/tmp/b/src-old
  ccache g++-12 -std=c++20 -O2 -g1 -ffp-contract=off -I$dir -I"$root" -I/tmp/b/src -c "$source" -o $out/$name.o
  libraries=$(awk -v n="build ${name}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
  [ "$libraries" ] || libraries=$(awk 'index($0,"build watchedCuts_benchmark:")==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja") # newer than the commit
  (cd "$build"; g++-12 $out/$name.o -fuse-ld=lld $libraries -o $out/${name}_benchmark)
}
for s in $(find /tmp/b/src/benchmarks -name '*.cpp'); do n=$(basename $s .cpp); if [ $# = 0 ] || [[ " $* " == *" $n "* ]]; then one $s || echo failed $n; fi; done; wait
