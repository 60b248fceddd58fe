#!/bin/bash
# vl.sh NAME SOURCE...: library /tmp/lead/NAME with variants of sources
[ -s /tmp/bp/lcmds ] || ninja -C /work/boardplaces/build/release -t commands libqdVerifier.so.1.0.0 > /tmp/bp/lcmds
cd /work/boardplaces/build/release; o=/tmp/lead/$1; mkdir -p $o /tmp/bp/vo/$1; v=/tmp/bp/vo/$1; shift; link=$(grep -- '-o libqdVerifier.so.1.0.0' /tmp/bp/lcmds | tail -1)
for f; do b=$(basename $f); c=$(grep -- "/$b\$" /tmp/bp/lcmds | tail -1); w=$(echo "$c" | grep -o -- '-o [^ ]*' | cut -c4-); s=$(echo "$c" | grep -o -- '-c [^ ]*' | cut -c4-)
c=${c/-o $w/-o $v/$b.o}; c=${c/-c $s/-c $f}; c=${c/-MD/}; c=${c/-MT $w/}; c=${c/-MF $w.d/}; c=${c/-Werror/-w}; c=${c/g++-12 /g++-12 -I\/tmp\/bp\/dbg -I\/work\/boardplaces }; eval "$c" || exit 1; link=${link//$w/$v/$b.o}; done
link=${link/-o libqdVerifier.so.1.0.0/-o $o/libqdVerifier.so.1}; link=${link#: && }; eval "${link%%&& :*}"
