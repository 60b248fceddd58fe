#!/bin/bash
# dr.sh OUT LIB JOB...: strokes and points from above (env: FINER, OFF, MODEL=f for height fields), into OUT
o=$1; l=$2; shift 2; mkdir -p $o; a=(); for j in "$@"; do case $j in *@*|-*) a+=($j);; *) a+=("$j@11,9,5.6,18,${TILT:-0},${TURN:-0}");; esac; done
printf '%s\n' "${a[@]}" | LD_PRELOAD= xargs -P 2 -I{} env LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 /tmp/d2/dj {} $o > $o/log
for f in $o/*@*; do b=$(basename $f .png); mv "$f" $o/${b%%@*}.png; done
