#!/bin/bash
# vs.sh V…: known numbers, thin bodies, quick tests for each value of the trial switch
export OMP_NUM_THREADS=1; ulimit -v 4000000; rm -f /tmp/b4.v.*
N=${N-"2370001603 2431000280 2431000094 1712700125 800206170 1250000730 1250000811 2371010007 2400001195"}
for v in "$@"; do
 for n in $N; do echo "V=$v /tmp/b4.judge s $n 1 | grep -v ^done >> /tmp/b4.v.known.$v"; done
 echo "V=$v /tmp/b4.thin ${THIN:-12} > /tmp/b4.v.thin.$v"
 echo "cd /work/bodies4/build/release; V=$v ./api_tests --gtest_brief=1 --gtest_filter='ExtendedMesh*:StockMesh*:Turning.Keeps*' > /tmp/b4.v.api.$v 2>&1"
 echo "cd /work/bodies4/build/release; V=$v ./triangulation_tests --gtest_brief=1 --gtest_filter='StockSurface*:CellP*' > /tmp/b4.v.tri.$v 2>&1"
done | xargs -d '\n' -P ${P:-4} -I{} bash -c '{}'
for v in "$@"; do echo "== V=$v"; grep -hE "^s |cras" /tmp/b4.v.known.$v | cut -c1-120 | sort; grep -h "FAILED  \].*ms" /tmp/b4.v.api.$v /tmp/b4.v.tri.$v
 awk '{r=$0; sub(/nails.*mesh mean/,"",r); sub(/\| picture.*/,"",r); sub(/rms.*cut/,"cut",r); print "  " r}' /tmp/b4.v.thin.$v | paste -sd'|' | sed 's/|/\n/4;s/|/\n/7;s/|/\n/10;s/|/\n/13;s/|/\n/16'; done
