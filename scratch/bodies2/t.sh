#!/bin/bash
# t.sh [DIR]: all tests that show surfaces; prints the failing ones
cd ${1:-/work/bodies2}/build/release; export OMP_NUM_THREADS=2; o=$(mktemp -d)
for t in api triangulation stockmesh chunks; do
(./${t}_tests --gtest_brief=1 > $o/$t 2>&1; grep "FAILED  \]" $o/$t | sort -u | sed "s/^/$t /") &
done; wait; rm -r $o
