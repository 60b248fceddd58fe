#!/usr/bin/env bash
# mk.sh NAME FILE.cpp...: /tmp/lead/drafted-NAME with these variants (named like the sources they replace) in place of the worktree's objects
set -e
n=$1; shift; o=/tmp/drafted/obj/$n; mkdir -p "$o" "/tmp/lead/drafted-$n"; cd /work/drafted/build/release
ninja -t commands libqdVerifier.so.1.0.0 > /tmp/drafted/commands
link=$(tail -1 /tmp/drafted/commands); pids=
for f in "$@"; do b=$(basename "$f")
  c=$(grep -E "/$b\$" /tmp/drafted/commands | head -1)
  obj=$(sed -E 's/.* -o ([^ ]+) -c .*/\1/' <<<"$c"); src=${c##* -c }
  c=$(sed -E "s# -MD -MT [^ ]+ -MF [^ ]+##; s# -o [^ ]+ -c .*# -w -Wno-error -I$(dirname "$src") -o $o/$b.o -c $f#" <<<"$c")
  (eval "$c") & pids="$pids $!"
  link=${link//$obj/$o/$b.o}
done
for p in $pids; do wait $p; done
link=$(sed "s# -o libqdVerifier.so.1.0.0 # -o /tmp/lead/drafted-$n/libqdVerifier.so.1 #" <<<"$link")
eval "$link"; ls -la /tmp/lead/drafted-$n/libqdVerifier.so.1
