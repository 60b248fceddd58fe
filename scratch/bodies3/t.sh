#!/bin/bash
# t.sh: the tests that show surfaces; prints the failing ones
cd /work/bodies3/build/release; export OMP_NUM_THREADS=2; o=$(mktemp -d)
(for t in api; do ./${t}_tests --gtest_brief=1 --gtest_filter="${F:-*}" > $o/$t 2>&1; done) &
(for t in triangulation stockmesh chunks offsetter rendering; do ./${t}_tests --gtest_brief=1 --gtest_filter="${F:-*}" > $o/$t 2>&1; done) & wait
for t in $o/*; do grep "FAILED  \]" $t | sort -u | grep -v "listed below" | sed "s/^/$(basename $t) /"; [ "$W" ] && grep -A4 Failure $t | head -$W; done
rm -r $o
