#!/usr/bin/env bash
# link.sh WORKTREE OUT [OpenGLOutput.cpp]: replay against that worktree's release build, with another copy of the drawing if given
set -e
root=$(cd "$1" && pwd); build=$root/build/release
f="-std=c++20 -O2 -w -ffp-contract=off -I$root"
ccache g++-12 $f -c ${TOOL:-/work/desk/folds/replay.cpp} -o "$2.o"
[ -z "$3" ] || { cp "$3" $2.gl.cpp; ccache g++-12 $f -c $2.gl.cpp -o "$2.gl.o"; own=$2.gl.o; }
libraries=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' "$build/build.ninja")
cd "$build"; g++-12 "$2.o" $own $EXTRA -fuse-ld=lld -Wl,-z,muldefs $libraries -lEGL -lGL -lGLU -o "$2"
