#!/usr/bin/env bash
# mk.sh NAME FILE.cpp...: /tmp/lead/th-NAME with these variants (named like the sources they replace) in place of the worktree's objects
set -e
n=$1; shift; set -- $(realpath "$@"); o=/tmp/thr/obj/$n; mkdir -p "$o" "/tmp/lead/th-$n"; cd /work/threads/build/release
ninja -t commands libqdVerifier.so.1.0.0 > /tmp/thr/commands
link=$(tail -1 /tmp/thr/commands); pids=
for f in "$@"; do b=$(basename "$f")
  c=$(grep -E "/$b\$" /tmp/thr/commands | head -1)
  obj=$(sed -E 's/.* -o ([^ ]+) -c .*/\1/' <<<"$c"); src=${c##* -c }
  c=$(sed -E "s# -MD -MT [^ ]+ -MF [^ ]+##; s# -o [^ ]+ -c .*# -w -Wno-error -I$(dirname "$src") -o $o/$b.o -c $f#" <<<"$c")
  (eval "$c") & pids="$pids $!"
  link=${link//$obj/$o/$b.o}
done
for p in $pids; do wait $p; done
link=$(sed "s# -o libqdVerifier.so.1.0.0 # -o /tmp/lead/th-$n/libqdVerifier.so.1 #" <<<"$link")
eval "$link"; ls -la /tmp/lead/th-$n/libqdVerifier.so.1
