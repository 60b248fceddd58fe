#!/bin/bash
# comp.sh: compiles the sources of this folder as those of the same name in the worktree
W=/work/broom9; S=$W/qdVerifierCore/SolidIntersection/src/swept; D=/work/desk/broom9/off
cd $W/build/release
for p in $D/*.cpp; do f=$(basename $p .cpp); o=CMakeFiles/SolidIntersection.dir/qdVerifierCore/SolidIntersection/src/swept/$f.cpp.o
c=$(ninja -t commands $o 2>/dev/null | tail -1); c=${c//$S\/$f.cpp/$p}; c=${c//-o $o/-o $D\/$f.o}; c=${c//-MF $o.d/-MF $D\/$f.d}; c=${c//-Werror/-w}
eval "$c" && echo ok $f; done
