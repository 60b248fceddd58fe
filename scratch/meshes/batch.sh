#!/bin/bash
# batch.sh NAME FIRST COUNT: stray
ulimit -v 4000000
FIRST=$2 COUNT=$3 /tmp/meshes.stray > $1 2>&1
