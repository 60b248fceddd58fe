#!/bin/bash
# vt.sh OUT SOURCE...: api_tests with variants of sources (same file names)
cd /work/boardplaces/build/release; o=$1; mkdir -p $o.d; shift; link=$(tail -1 /tmp/bp/cmds); extra=
for f; do b=$(basename $f); c=$(grep -- "/$b\$" /tmp/bp/cmds | tail -1); w=$(echo "$c" | grep -o -- '-o [^ ]*' | cut -c4-); s=$(echo "$c" | grep -o -- '-c [^ ]*' | cut -c4-)
c=${c/-o $w/-o $o.d/$b.o}; c=${c/-c $s/-c $f}; c=${c/-MD/}; c=${c/-MT $w/}; c=${c/-MF $w.d/}; c=${c/-Werror/-w -I\/work\/boardplaces}; eval "$c" || exit 1; extra="$extra $o.d/$b.o"; done
link=${link/-o api_tests/$extra -o $o}; link=${link#: && }; eval "${link%%&& :*}"
