#!/usr/bin/env bash
# link.sh WORKTREE SOURCE OUT: a host against that worktree's release libraries, with the settings at hand
set -e
root=$(cd "$1" && pwd); build=$root/build/release; source=$(realpath "$2"); out=$(realpath -m "$3")
ninja -C "$build" api_tests | tail -1
libraries=$(awk '/^build api_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; ccache g++-12 -std=c++20 -O2 -w -fopenmp-simd -ffp-contract=off -I"$root" -c "$source" -o "$out.o"; g++-12 "$out.o" -fuse-ld=lld $libraries -o "$out"
