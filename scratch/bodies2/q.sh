#!/bin/bash
# q.sh [FILTER]: the tests that see small faults of corners first, in seconds
cd ${D:-/work/bodies2}/build/release; export OMP_NUM_THREADS=2; o=$(mktemp)
for t in api triangulation stockmesh chunks; do
./${t}_tests --gtest_brief=1 --gtest_filter="${1:-ExtendedMesh*:StockMesh*:Turning.KeepsT*:StockSurface.Cuts*:StockSurface.Show*:Chunk*}" > $o 2>&1; grep "FAILED  \]" $o | sort -u | sed "s/^/$t /"
[ "$W" ] && grep -A4 Failure $o | head -$W
done; rm $o
