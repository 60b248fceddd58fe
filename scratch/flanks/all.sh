#!/usr/bin/env bash
# all.sh LIBNAME OUT FIRST LAST: job r1 rounded (OUT/r) and exact (OUT/e), two at a time
export PROG=${PROG:-/tmp/flanks.prog}; l=/tmp/lead/$1/libqdVerifier.so.1; o=$2; mkdir -p $o/r $o/e
seq $3 $4 | xargs -P 2 -I{} sh -c "mkdir -p $o/t{}; SEED={} LD_PRELOAD=$l ${PROG:-/tmp/flanks.prog} r1 $o/t{} >> $o/log 2>&1; for s in a b; do mv $o/t{}/r1-\$s.png $o/r/{}-\$s.png; done; EXACT=1 SEED={} LD_PRELOAD=$l ${PROG:-/tmp/flanks.prog} r1 $o/t{} >> $o/log 2>&1; for s in a b; do mv $o/t{}/r1-\$s.png $o/e/{}-\$s.png; done; rmdir $o/t{}"
