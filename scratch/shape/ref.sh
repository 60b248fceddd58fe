#!/usr/bin/env bash
n=$1; cd /work/desk/shape/bin; export XDG_CONFIG_HOME=/tmp/shapecfg OFF=$n OMP_NUM_THREADS=1
( echo "== ref $n"; timeout 600 ./api_tests --gtest_filter='Refining*:SectionsOfRefined*:LongPrograms*' 2>&1 | grep -aE '^\[  FAILED  \] [A-Za-z].*ms\)|PASSED'
timeout 300 ./triangulation_tests 2>&1 | grep -aE '^\[  FAILED  \] [A-Za-z].*ms\)|PASSED'
timeout 600 ./judge s 800205000 150 ) > /tmp/shape/x$n 2>&1
