#!/usr/bin/env bash
# pair.sh OLDLIB NEWLIB OUT PROGRAM:JOB...: jobs with two libraries of /tmp/lead into OUT/o and OUT/n
o=$1; n=$2; d=$3; shift 3; mkdir -p "$d/o" "$d/n"; ulimit -v 6000000
for pj in "$@"; do p=${pj%%:*}; j=${pj#*:}; echo "$o o $p $j"; echo "$n n $p $j"; done | xargs -P "${PROCS:-2}" -L1 sh -c 'LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1 "$3" "$4" "$0/$2" >> "$0/log" 2>&1' "$d"
