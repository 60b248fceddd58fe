#!/usr/bin/env bash
# draw.sh LIB OUT JOB...: the first view (four samples per pixel) of these jobs (B201 to B215) with /tmp/lead/LIB
[ $# -gt 2 ] || exit 1; l=$1; o=$2; shift 2; mkdir -p "$o"; here=$(cd "$(dirname "$0")" && pwd); bin=${BIN:-/tmp/judge2b}
[ -x $bin/boards ] || "$here/build" "$l" $bin || exit
printf '%s\n' "$@" | xargs -P ${PROCS:-2} -L1 sh -c 'LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 '$bin'/boards "$0" '$o' >> '$o'.log 2>&1'
