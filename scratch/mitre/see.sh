#!/usr/bin/env bash
# see.sh LIBS(comma) OUT.png VIEW...: each view with each library, one row a view
IFS=, read -ra libs <<< "$1"; out=$2; shift 2; files=()
for v in "$@"; do for l in "${libs[@]}"; do mkdir -p /tmp/mi/v/$l
 p=/tmp/mi/all; [[ $v =~ ^[jkhm][0-9] ]] && p=/tmp/mi/job; [[ $v =~ ^M ]] && { p=/tmp/mi/all; v=m${v#M}; }
 LD_LIBRARY_PATH=/tmp/mi/$l $p "$v" /tmp/mi/v/$l > /tmp/mi/see.log 2>&1; files+=("/tmp/mi/v/$l/$v.png"); done; done
/work/desk/gallery/sheet $out ${#libs[@]} "${files[@]}"
