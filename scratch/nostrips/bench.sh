#!/bin/bash
# bench.sh DIR OUT FILTER: pictures benchmark with DIR's triangulation sources before the worktree's; million instructions
cd /work/nostrips/build/release; d=$1; o=/tmp/ns/obj/$2; mkdir -p $o; os=
for f in $d/qdVerifierCore/src/triangulation/*.cpp; do b=$(basename $f)
c=$(ninja -t commands libtriangulation.a | grep -E "/$b$" | head -1); c=$(sed -E "s# -MD -MT [^ ]+ -MF [^ ]+##; s#(ccache /usr/bin/g\+\+-12) #\1 -I$d #; s# -o [^ ]+ -c .*# -w -o $o/$b.o -c $f#" <<<"$c"); eval "$c" || exit 1; os="$os $o/$b.o"; done
. /tmp/b/env.sh
libraries=$(awk -v n="build pictures_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
g++-12 /tmp/b/ns/pictures.o $os -fuse-ld=lld -Wl,-z,muldefs $libraries -o $o/pictures_benchmark
mkdir -p /tmp/b/ns-$2; cp $o/pictures_benchmark /tmp/b/ns-$2/; cd /tmp/b; shift 2; for f in "$@"; do ./cnt.sh $(basename $o | sed 's/^/ns-/') pictures $f; done
