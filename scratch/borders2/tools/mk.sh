#!/usr/bin/env bash
# mk.sh NAME FILE.cpp...: /tmp/lead/bd2-NAME with these variants in place of the worktree's objects
set -e
n=$1; shift; set -- $(realpath "$@"); o=/tmp/bd2/obj/$n; mkdir -p "$o" "/tmp/lead/bd2-$n"; cd /work/borders2/build/release
ninja -t commands libqdVerifier.so.1.0.0 > /tmp/bd2/commands
link=$(tail -1 /tmp/bd2/commands); pids=; k=0
for f in "$@"; do b=$(basename "$f")
  c=$(grep -E "/$b\$" /tmp/bd2/commands | head -1)
  obj=$(sed -E 's/.* -o ([^ ]+) -c .*/\1/' <<<"$c"); src=${c##* -c }
  c=$(sed -E "s# -MD -MT [^ ]+ -MF [^ ]+##; s# -o [^ ]+ -c .*# -w -Wno-error -I$(dirname "$src") -o $o/$b.o -c $f#" <<<"$c")
  (eval "$c") & pids="$pids $!"; k=$((k+1)); [ $((k%2)) = 0 ] && { for p in $pids; do wait $p; done; pids=; }
  link=${link//$obj/$o/$b.o}
done
for p in $pids; do wait $p; done
link=$(sed "s# -o libqdVerifier.so.1.0.0 # -o /tmp/lead/bd2-$n/libqdVerifier.so.1 #" <<<"$link")
eval "$link"; ls -la /tmp/lead/bd2-$n/libqdVerifier.so.1
