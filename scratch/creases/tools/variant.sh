#!/bin/bash
# variant.sh SOURCE FILE NAME: the library of /work/creases with FILE compiled instead of SOURCE (path in the tree), as /tmp/judgeZb/lk/NAME/libqdVerifier.so.1, in 10 seconds; nothing in that tree is written
set -e
cd /work/creases/build/release; o=/tmp/lead/$3; mkdir -p $o
c=$(ninja -t commands libqdVerifier.so.1.0.0 | grep -- "-c /work/creases/$1" | tail -1)
[ -n "$c" ] || { echo none; exit 1; }
obj=$(sed -E 's/.* -o ([^ ]+\.o) .*/\1/' <<< "$c")
c=$(sed -E "s#-MF [^ ]+#-MF $o/x.d#; s# -o [^ ]+\.o # -o $o/x.o #; s#-c /work/creases/$1#-I/work/creases/$(dirname $1) -c $2#" <<< "$c"); eval "$c"
l=$(ninja -t commands libqdVerifier.so.1.0.0 | tail -1); l=${l//$obj/$o\/x.o}; l=${l/-o libqdVerifier.so.1.0.0/-o $o\/libqdVerifier.so.1}; l=${l%%&& :*}
eval "${l#: && }"
