#!/bin/bash
# mk.sh PROGRAM.cpp OUT [SOURCE.cpp...]: links against the worktree's libraries
b=/work/creases/build/release; cd /work/creases
f="-I${INC:-/nowhere} -std=c++20 -O2 -w -ffp-contract=off -I/work/creases"
l=$(awk '/^build engine_tests:/{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' $b/build.ninja)
s1=$1; o=$2; shift 2; ccache g++-12 $f -c $s1 -o $o.o; os=$o.o
for s in "$@"; do ccache g++-12 $f -c $s -o $o.$(basename $s).o; os="$os $o.$(basename $s).o"; done
cd $b; g++-12 $os -fuse-ld=lld -Wl,-z,muldefs $l -lEGL -lGL -lGLU -o $o; rm -f $os
