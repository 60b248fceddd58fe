#!/usr/bin/env bash
# see.sh OLD NEW OUT.png VIEW...: views drawn by /tmp/rdg/OLD and /tmp/rdg/NEW side by side (e, q, u, x; f, g; b, n)
cd /tmp/rdg; out=$3; old=$1; new=$2; shift 3; files=()
for v in "$@"; do
  case $v in [equx]*) k=e;; [fg]*) k=f;; *) k=b;; esac
  for p in $old $new; do mkdir -p v.$p; ./$p.$k "$v" v.$p >/dev/null 2>&1; files+=("v.$p/$v.png"); done
done
/work/desk/gallery/sheet "$out" 2 "${files[@]}"
