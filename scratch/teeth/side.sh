#!/bin/bash
# side.sh OUT VARIANT...: one column for each place, a row for each variant
o=$1; shift; f=(); for v in "$@"; do for p in ${P:-78a 78b 78c 89a 77a 77b 84a}; do f+=(/tmp/teeth/$v.c/$p.png); done; done
n=$(echo ${P:-78a 78b 78c 89a 77a 77b 84a} | wc -w)
/work/desk/gallery/sheet $o $n "${f[@]}"
