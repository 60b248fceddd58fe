#!/usr/bin/env bash
# vr.sh NAME FILE.cpp...: /tmp/lead/ns-NAME with these variants (named like the sources they replace) in place of the worktree's objects
set -e
n=$1; shift; set -- $(realpath "$@"); o=/tmp/ns/obj/$n; mkdir -p "$o" "/tmp/lead/ns-$n"; cd /work/nostrips/build/release
ninja -t commands libqdVerifier.so.1.0.0 > $o/commands
link=$(tail -1 $o/commands)
for f in "$@"; do b=$(basename "$f")
  c=$(grep -E "/$b\$" $o/commands | head -1)
  obj=$(sed -E 's/.* -o ([^ ]+) -c .*/\1/' <<<"$c"); src=${c##* -c }
  c=$(sed -E "s# -MD -MT [^ ]+ -MF [^ ]+##; s# -o [^ ]+ -c .*# -w -Wno-error -iquote $(dirname "$f") -I$(dirname "$src") -o $o/$b.o -c $f#" <<<"$c")
  eval "$c"
  link=${link//$obj/$o/$b.o}
done
link=$(sed "s# -o libqdVerifier.so.1.0.0 # -o /tmp/lead/ns-$n/new.so #" <<<"$link")
eval "$link"; mv /tmp/lead/ns-$n/new.so /tmp/lead/ns-$n/libqdVerifier.so.1; ls -la /tmp/lead/ns-$n/libqdVerifier.so.1
