#!/usr/bin/env bash
# see OUT.png PROGRAMS(comma) VIEW...
cd /tmp/thin.v; out=$1; p=${2//,/ }; n=$(wc -w <<<"$p"); shift 2; files=()
for k in $p; do mkdir -p $k; /tmp/thin.$k "$@" $k >/dev/null & done; wait
for v in "$@"; do for k in $p; do files+=($k/$v.png); done; done
/work/desk/gallery/sheet $out $n "${files[@]}"
