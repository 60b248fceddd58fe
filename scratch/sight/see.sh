#!/usr/bin/env bash
# see.sh LIBS(comma) OUT.png VIEW...: each view with each library, one row a view; D: C: A: or F: before a view names its program (judgeD by default)
IFS=, read -ra libs <<< "$1"; out=$2; shift 2; files=()
for v in "$@"; do p=jobD; case $v in ?:*) p=job${v%%:*}; [ $p = jobF ] && p=all; v=${v#*:};; esac
 for l in "${libs[@]}"; do mkdir -p /tmp/sg/v/$l.$p; LD_LIBRARY_PATH=/tmp/sg/$l /tmp/sg/$p "${v%-[a-d]}" /tmp/sg/v/$l.$p > /tmp/sg/see.log 2>&1; files+=("/tmp/sg/v/$l.$p/$v.png"); done; done
/work/desk/gallery/sheet $out ${#libs[@]} "${files[@]}"
