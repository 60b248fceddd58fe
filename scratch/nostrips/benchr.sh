#!/bin/bash
# benchr.sh NAME PictureLines.cpp FILTER...
cd /work/nostrips/build/release; n=$1; o=/tmp/ns/obj/br-$n; mkdir -p $o /tmp/b/ns-$n
c=$(ninja -t commands librendering.a | grep -E "/PictureLines.cpp$" | head -1); c=$(sed -E "s# -MD -MT [^ ]+ -MF [^ ]+##; s# -o [^ ]+ -c .*# -w -o $o/x.o -c $2#" <<<"$c"); eval "$c" || exit 1
. /tmp/b/env.sh
libraries=$(awk -v n="build pictures_benchmark:" 'index($0,n)==1{f=1} f && /LINK_LIBRARIES =/{sub(/.*LINK_LIBRARIES = /,""); print; exit}' build.ninja)
g++-12 /tmp/b/ns/pictures.o $o/x.o -fuse-ld=lld -Wl,-z,muldefs $libraries -o /tmp/b/ns-$n/pictures_benchmark; cd /tmp/b; shift 2; for f in "$@"; do ./cnt.sh ns-$n pictures $f; done
