#!/bin/bash
# lt.sh OUT [OBJECT...]: the small test with these objects first
cd /work/newb/build/release; o=$1; shift
l=$(tail -1 /tmp/nb/ac); l=$(sed -E "s# CMakeFiles/api_tests.dir/tests/api/[^ ]+\.o##g; s# -o api_tests # /tmp/nb/t.o $* -o $o #" <<< "$l"); eval "${l#: && }" 2>&1 | tail -5
