#!/bin/bash
# dt.sh FACTOR JOB X,Y,Z,R: walls' triangles there, short
FINER=$1 DBT=$3 LD_PRELOAD=/tmp/lead/${L:-cr-dbg}/libqdVerifier.so.1 $(bash -c '. /dev/stdin; prog '$2 <<< "$(grep '^prog' /tmp/cr2/draw.sh)") $2 /tmp/cr2/t 2>&1 | grep DBT | grep -E "nail \([-0-9. ]* -?0.00\)"
