#!/usr/bin/env bash
# corner.sh WORKTREE: nails at the corner of a boss that a mill rolls around
root=$(cd "$1" && pwd); build=$root/build/release
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
ccache g++-12 -std=c++20 -O1 -w -fopenmp-simd -ffp-contract=off -I$root -c /work/desk/arcs/corner.cpp -o /tmp/corner.o && cd "$build" && g++-12 /tmp/corner.o -fuse-ld=lld $libraries -o /tmp/corner && /tmp/corner
