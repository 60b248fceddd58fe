#!/bin/bash
# ov.sh OUT BASE "SOURCES" PROGRAM...: tries changed files in /tmp/ov without building the rest anew
o=$1 base=$2 src=$3; shift 3; root=/work/cutspeed; mkdir -p /tmp/b/$o /tmp/ovo/$o
flags=$(cd $root/build/release && ninja -t commands libSolidIntersection.a | grep -m1 -- "-c " | grep -o -- '-I.* -o ' | sed 's/ -o .*//; s/-MD.*//')
for s in $src; do f=${SRC:-/tmp/cssrc}/$s
 (cd $root/build/release; g++-12 -I${SRC:-/tmp/cssrc} $flags -c $f -o /tmp/ovo/$o/$(basename $s .cpp).o) || exit 1; done
for p in "$@"; do libs=$(awk -v n="build ${p}_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' $root/build/release/build.ninja)
 (cd $root/build/release; g++-12 /tmp/b/$base/$p.o /tmp/ovo/$o/*.o -fuse-ld=lld $libs -o /tmp/b/$o/${p}_benchmark); done
