#!/usr/bin/env bash
# two.sh N: what tests notice when rule N is off
n=$1; cd /work/desk/shape/bin; export XDG_CONFIG_HOME=/tmp/shapecfg OFF=$n OMP_NUM_THREADS=1
( echo "== tests $n"
 timeout 400 ./api_tests --gtest_filter='ExtendedMesh*:*RenderedSurfaces*:RenderedBoards*:StockPictures*:StockMesh*:Edges*:*Sections*:Chunks*:Drawing*' 2>&1 | grep -aE '^\[  FAILED  \] [A-Za-z].*ms\)|PASSED' 
 timeout 300 ./triangulation_tests --gtest_filter='StockS*:Surface*' 2>&1 | grep -aE '^\[  FAILED  \] [A-Za-z].*ms\)|PASSED' ) > /tmp/shape/t$n 2>&1
