#!/bin/bash
# m.sh V…: builds; the judge's programs, thin bodies and quick tests for each V
cd /work/bodies3; export CMAKE_BUILD_PARALLEL_LEVEL=3
[ "$NB" ] || cmake --build --preset release --target api_tests triangulation_tests engine_tests > /tmp/b3.build 2>&1 || { grep -A5 error /tmp/b3.build | head -30; exit 1; }
bash /work/desk/judge/link.sh /work/bodies3 /tmp/b3.judge; ROOT=/work/bodies3 /work/desk/selfcut3/quick.sh /work/desk/bodies3/thin.cpp /tmp/b3.thin
export OMP_NUM_THREADS=1
for v in "$@"; do export V=$v; echo "== V=$v"
(for n in 2352000043 2354000453 2356000399 2230230327 2370000274 2370001603 2371010007 2371010128 2400001195 2401000815 2410000213 2431000280 2431080754; do /tmp/b3.judge s $n 1 | grep -v done; done) &
/tmp/b3.thin 30 > /tmp/b3.thin.$v &
(cd build/release; F='ExtendedMesh*:StockMesh*:Turning.Keeps*:StockSurface.C*'; for t in api triangulation; do ./${t}_tests --gtest_filter="$F" > /tmp/b3.$t.$v 2>&1; grep "FAILED  \].*ms" /tmp/b3.$t.$v; done) & wait
grep -E "rod|cone|hole|ball" /tmp/b3.thin.$v | sed 's/rms.*cut/cut/;s/rms.*tri/tri/'
done
