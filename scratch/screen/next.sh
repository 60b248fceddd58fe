#!/usr/bin/env bash
# next.sh FACTOR JOB…: these come next
cd /tmp/screen; f=$1; shift; for j in "$@"; do [ -e $f/$j-a.png ] || echo "$f $j"; done > N; flock Q sh -c 'cat N LIST > M; mv M LIST'
