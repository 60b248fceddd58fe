#!/usr/bin/env bash
# see.sh LIBS(comma) OUT.png VIEW...: each view with each library, one row a view
IFS=, read -ra libs <<< "$1"; out=$2; shift 2; files=()
for v in "$@"; do for l in "${libs[@]}"; do mkdir -p /tmp/fi/v/$l
 p=/tmp/fi/all; [[ $v =~ ^[jkhm][0-9] ]] && p=/tmp/fi/job; [[ $v =~ ^M ]] && { p=/tmp/fi/all; v=m${v#M}; }
 LD_LIBRARY_PATH=/tmp/fi/$l $p "$v" /tmp/fi/v/$l > /tmp/fi/see.log 2>&1; files+=("/tmp/fi/v/$l/$v.png"); done; done
/work/desk/gallery/sheet $out ${#libs[@]} "${files[@]}"
