#!/bin/bash
# v.sh NAME: variant with /tmp/dr4/p/*.cpp replacing worktree's sources
set -e
cd /work/drafted/build/release; o=/tmp/lead/dr4-$1; mkdir -p $o; shift
ninja -t commands libqdVerifier.so.1.0.0 > /tmp/dr4/commands
l=$(tail -1 /tmp/dr4/commands)
for f in ${@:-/tmp/dr4/p/*.cpp}; do b=$(basename $f)
  c=$(grep -E -- "-c /work/drafted/.*/$b\$" /tmp/dr4/commands | head -1)
  obj=$(sed -E 's/.* -o ([^ ]+\.o) .*/\1/' <<< "$c"); src=${c##* -c }
  c=$(sed -E "s#-MF [^ ]+#-MF $o/x.d#; s# -o [^ ]+\.o # -w -Wno-error -o $o/$b.o #; s#-c [^ ]+\$#-iquote /tmp/dr4/p -I$(dirname $src) -c $f#" <<< "$c"); eval "$c" &
  l=${l//$obj/$o/$b.o}
done
wait
l=${l/-o libqdVerifier.so.1.0.0/-o $o/libqdVerifier.so.1}; l=${l%%&& :*}
eval "${l#: && }"; rm -f $o/*.o $o/x.d
