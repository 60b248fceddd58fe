#!/usr/bin/env bash
# PROCS=3 many.sh LIBNAME OUTDIR PROGRAM JOB...: pictures with the library in /tmp/lead/LIBNAME
lib=/tmp/lead/$1/libqdVerifier.so.1; d=$2; p=$3; shift 3; mkdir -p "$d"; ulimit -v 6000000
printf '%s\n' "$@" | xargs -P "${PROCS:-3}" -I{} sh -c "LD_PRELOAD=$lib \"$p\" {} \"$d\" >> \"$d.log\" 2>&1"
