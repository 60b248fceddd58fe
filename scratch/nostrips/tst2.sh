#!/bin/bash
# tst2.sh NAME FILTER PROGRAM...: with the objects of variant NAME (made by vr.sh)
n=$1; fl=$2; shift 2; cd /work/nostrips/build/release; o=/tmp/ns/obj/$n
for t in "$@"; do l=$(ninja -t commands $t | tail -1 | sed 's/^: && //; s/ && :$//'); l=${l/-o $t/$o/*.cpp.o -Wl,-z,muldefs -o $o/$t}; eval "$l"; timeout 500 $o/$t --gtest_filter="$fl" --gtest_brief=1 2>&1 | grep -E "FAILED|PASSED|Failure"; done
