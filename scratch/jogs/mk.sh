#!/usr/bin/env bash
# mk.sh NAME FILE.cpp...: /tmp/lead/jo-NAME with these variants (named like the sources they replace) in place of the worktree's objects
set -e
n=$1; shift; set -- $(realpath "$@"); o=/tmp/jogs/obj/$n; mkdir -p "$o" "/tmp/lead/jo-$n"; cd /work/jogs/build/release
ninja -t commands libqdVerifier.so.1.0.0 > /tmp/jogs/commands
link=$(tail -1 /tmp/jogs/commands); pids=
for f in "$@"; do b=$(basename "$f")
  c=$(grep -E "/$b\$" /tmp/jogs/commands | head -1)
  obj=$(sed -E 's/.* -o ([^ ]+) -c .*/\1/' <<<"$c"); src=${c##* -c }
  c=$(sed -E "s# -MD -MT [^ ]+ -MF [^ ]+##; s# -o [^ ]+ -c .*# -w -Wno-error -I$(dirname "$src") -o $o/$b.o -c $f#" <<<"$c")
  (eval "$c") & pids="$pids $!"
  link=${link//$obj/$o/$b.o}
done
for p in $pids; do wait $p; done
link=$(sed "s# -o libqdVerifier.so.1.0.0 # -o /tmp/lead/jo-$n/libqdVerifier.so.1 #" <<<"$link")
eval "$link"; ls -la /tmp/lead/jo-$n/libqdVerifier.so.1
