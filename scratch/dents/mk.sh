#!/usr/bin/env bash
# mk.sh NAME FILE.cpp...: /tmp/lead/fl-NAME with these variants (named like the sources they replace) in place of the worktree's objects
set -e
n=$1; shift; set -- $(realpath "$@"); o=/tmp/dents/obj/$n; mkdir -p "$o" "/tmp/lead/de-$n"; cd /work/dents/build/release
ninja -t commands libqdVerifier.so.1.0.0 > /tmp/dents/commands
link=$(tail -1 /tmp/dents/commands); pids=
for f in "$@"; do b=$(basename "$f")
  c=$(grep -E "/$b\$" /tmp/dents/commands | head -1)
  obj=$(sed -E 's/.* -o ([^ ]+) -c .*/\1/' <<<"$c"); src=${c##* -c }
  c=$(sed -E "s# -MD -MT [^ ]+ -MF [^ ]+##; s# -o [^ ]+ -c .*# -w -Wno-error -iquote $(dirname "$f") -I$(dirname "$src") -o $o/$b.o -c $f#" <<<"$c")
  (eval "$c") & pids="$pids $!"
  link=${link//$obj/$o/$b.o}
done
for p in $pids; do wait $p; done
link=$(sed "s# -o libqdVerifier.so.1.0.0 # -o /tmp/lead/de-$n/new.so #" <<<"$link")
eval "$link"; mv /tmp/lead/de-$n/new.so /tmp/lead/de-$n/libqdVerifier.so.1; ls -la /tmp/lead/de-$n/libqdVerifier.so.1
