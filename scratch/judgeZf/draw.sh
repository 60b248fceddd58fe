#!/usr/bin/env bash
# draw.sh LIB OUT JOB...: the first view (four samples per pixel) of these jobs (A186 to A200) with /tmp/lead/LIB
l=$1; o=$2; shift 2; mkdir -p "$o"; here=$(cd "$(dirname "$0")" && pwd); bin=${BIN:-/tmp/judgeZ}
[ -x $bin/fields ] || "$here/build" "$l" $bin || exit
printf '%s\n' "$@" | LD_PRELOAD= xargs -P ${PROCS:-2} -L1 sh -c 'LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 '$bin'/fields "$0" '$o' >> '$o'.log 2>&1'
