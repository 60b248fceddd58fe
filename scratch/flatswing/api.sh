# api.sh NAME: test with /tmp/fl/v.NAME/CurvedWay.cpp
cd /tmp/fl; D=qdVerifierCore/SolidIntersection/src/swept; mkdir -p ov/$1
flags=$(grep -m1 -- "/$D/CurvedWay.cpp" commands | grep -oP -- 'g\+\+\S* \K.*(?= -o )' | sed 's/-M[DTF]*\( \S*\.[od]\)\?//g; s#-I/work/flatswing/build/release/roots/[a-zA-Z0-9]*##g')
g++-12 $flags -I/tmp/fl/src -c $2 -o ov/$1/CurvedWay.o
cd /work/flatswing/build/release; g++-12 /tmp/fl/r.renderedSurfaces.o /tmp/fl/ov/$1/*.o -fuse-ld=lld -Wl,--allow-multiple-definition $(cat /tmp/fl/apilibs) -o /tmp/fl/api.$1 2>/dev/null
cd /tmp/fl; timeout 40 ./api.$1 --gtest_filter='RenderedBoards.*Lean*' 2>&1 | grep -E 'PASSED|FAILED  . 1|off|actual' | head -4
