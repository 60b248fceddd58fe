#!/bin/bash
# tm.sh PROGRAM FILTER ROUNDS DIR...: processor time of the whole process, shortest of interleaved runs
. /tmp/b/env.sh; export XDG_CONFIG_HOME=/tmp/b/conf TMPDIR=/tmp/b/p
cd /tmp/b; sed 's#/tmp/b/count.so#/work/desk/quickpics/sample.so#' tm.py > /work/desk/quickpics/tm.py; taskset -c ${CPU:-3} python3 /work/desk/quickpics/tm.py "$@"
