#!/usr/bin/env bash
# env.sh OUT.png "ENV1" "ENV2"... -- VIEW...: each view with library sw and these settings
out=$1; shift; sets=(); while [ "$1" != -- ]; do sets+=("$1"); shift; done; shift; cd /tmp/mi; n=0
for s in "${sets[@]}"; do mkdir -p v/e$n; (p=/tmp/mi/job; [[ $1 =~ ^[jkhm][0-9] ]] || p=/tmp/mi/all; env LD_LIBRARY_PATH=/tmp/mi/sw $s $p "$@" v/e$n | cut -c1-90) & n=$((n+1)); done; wait
f=(); for v in "$@"; do for ((i=0;i<n;i++)); do f+=("v/e$i/$v.png"); done; done
/work/desk/gallery/sheet $out $n "${f[@]}"
