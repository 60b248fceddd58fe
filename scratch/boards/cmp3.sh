#!/bin/bash
# cmp3.sh "A B C" OUT views... : one row a view, one column a build
b=($1); out=$2; shift 2; f=()
for x in ${b[@]}; do mkdir -p /tmp/b2/v-$x; /tmp/b2/$x "$@" /tmp/b2/v-$x >/dev/null & done; wait
for j in "$@"; do for x in ${b[@]}; do f+=(/tmp/b2/v-$x/$j.png); done; done
/work/desk/gallery/sheet /tmp/b2/$out ${#b[@]} "${f[@]}"
