#!/usr/bin/env bash
# draw.sh LIB OUT JOB...: the first view (four samples per pixel) of these jobs (A171 to A185, B171 to B185) with /tmp/lead/LIB
l=$1; o=$2; shift 2; mkdir -p "$o"; here=$(cd "$(dirname "$0")" && pwd); bin=${BIN:-/tmp/judgeY}
[ -x $bin/boards ] || "$here/build" "$l" $bin || exit
for j in "$@"; do case $j in A*) echo $bin/fields $j;; *) echo $bin/boards $j;; esac; done |
  xargs -P ${PROCS:-2} -L1 sh -c 'LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 "$0" "$1" '$o' >> '$o'.log 2>&1'
