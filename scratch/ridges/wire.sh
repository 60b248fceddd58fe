#!/usr/bin/env bash
# wire.sh PROGRAM OUT.png VIEW...: views with the triangles
cd /tmp/rdg; p=$1; out=$2; shift 2; mkdir -p w.$p; cp $p.? w.$p/; printf '[Debug]\nWireFrame=2\n' > w.$p/VerifierEngine.ini; files=()
cd w.$p; for v in "$@"; do
  case $v in [equx]*) k=e;; [fg]*) k=f;; *) k=b;; esac
  ./$p.$k "$v" . >/dev/null 2>&1; files+=("$v.png"); done
/work/desk/gallery/sheet "$(realpath -m "/tmp/rdg/$(basename "$out")")" ${COLS:-2} "${files[@]}"
