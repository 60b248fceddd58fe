#!/usr/bin/env bash
# quick.sh OUT [SOURCE...]: the judge with these sources of the worktree compiled anew, in place of those in the libraries.
# MAIN=other.cpp takes another program. Needs a built engine_tests. Delete /tmp/selfcuts.obj after headers changed.
set -e
root=${ROOT:-/work/selfcuts}; build=$root/build/release; obj=/tmp/selfcuts.obj; out=$1; shift; mkdir -p $obj
flags="-std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I$root"
main=${MAIN:-/work/desk/judge/judge.cpp}
for f in $main $root/tests/qdVerifierCore/src/engine/programs/*.cpp; do
  o=$obj/$(basename $f).o; [ $o -nt $f ] || g++-12 $flags -c $f -o $o &
done; wait
new=()
for f in "$@"; do
  o=$obj/new.$$.$(basename $f).o; new+=($o)
  (cd $root; g++-12 $flags -fPIC -fvisibility=hidden -isystem /usr/include/imgui -c $f -o $o) &
done; wait
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
programs=$(for f in $main $root/tests/qdVerifierCore/src/engine/programs/*.cpp; do echo $obj/$(basename $f).o; done)
cd $build; g++-12 $programs "${new[@]}" -fuse-ld=lld $libraries -o "$out"; rm -f "${new[@]}"
