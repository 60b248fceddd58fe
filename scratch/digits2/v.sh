#!/bin/bash
# v.sh NAME SOURCE...: /tmp/lead/NAME with these files in place of the worktree's of the same name (the worktree is built)
cd /work/digits2/build/release; n=$1; shift; mkdir -p /tmp/lead/$n /tmp/d2/o/$n
l=$(tail -1 /tmp/d2/cmds)
l=$(grep -- "-o libqdVerifier.so.1.0.0" /tmp/d2/cmds | tail -1)
for s in "$@"; do b=$(basename $s); o=/tmp/d2/o/$n/$b.o
 c=$(grep -E -- "-c [^ ]*/$b\$" /tmp/d2/cmds | head -1)
 old=$(echo "$c" | grep -o -- "-o [^ ]*\.o" | head -1 | cut -c4-); src=$(echo "$c" | grep -o -- "-c [^ ]*$" | cut -c4-)
 inc=$(dirname $src)
 c=${c/-o $old/-o $o}; c=$(echo "$c" | sed "s#-MF [^ ]*#-MF $o.d#"); c=${c/-c $src/-I$inc -c $s}
 eval "$c" 2>&1 | grep -m8 -A4 error
 l=${l//$old/$o}; done
l=${l/-o libqdVerifier.so.1.0.0/-o /tmp/lead/$n/libqdVerifier.so.1}
l=$(echo "$l" | sed 's/&& :$//; s/^: && //')
eval "$l" 2>&1 | grep -m5 error; ls -la /tmp/lead/$n | tail -1
