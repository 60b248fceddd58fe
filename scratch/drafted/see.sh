#!/usr/bin/env bash
# see.sh LIBS(comma) OUT.png VIEW...: each view with each library, one row a view
IFS=, read -ra libs <<< "$1"; out=$2; shift 2; files=()
for v in "$@"; do for l in "${libs[@]}"; do mkdir -p /tmp/dr/v/$l
 p=/tmp/dr/all; [[ $v =~ ^[jh][0-9] ]] && p=/tmp/dr/job
 LD_LIBRARY_PATH=/tmp/dr/$l $p "$v" /tmp/dr/v/$l > /tmp/dr/see.log 2>&1; files+=("/tmp/dr/v/$l/$v.png"); done; done
/work/desk/gallery/sheet $out ${#libs[@]} "${files[@]}"
