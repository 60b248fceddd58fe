# mk.sh WORKTREE SUFFIX : links rim and thread with a worktree's libraries
cd $1/build/release
C=$(ninja -t commands api_tests | grep 'renderedSurfaces.cpp.o -c' | sed 's/.*ccache //; s/-MD.*//')
L=$(ninja -t commands api_tests | tail -1 | sed 's#CMakeFiles/api_tests.dir/[^ ]*\.o##g; s/^: && //; s/ && :$//; s#[^ ]*gtest_main[^ ]*##; s#[^ ]*gmock_main[^ ]*##')
for p in rim thread rimtop; do
[ -e /tmp/s4/$p.o ] || $C -Wno-error -c /tmp/s4/$p.cpp -o /tmp/s4/$p.o || exit 1
$(echo "$L" | sed "s#-o api_tests#/tmp/s4/$p.o -o /tmp/s4/$p.$2#") || exit 1
done
