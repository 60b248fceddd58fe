#!/bin/bash
# sweep.sh FILTER N...: the tests of pictures with rule N switched off, until the first one fails; needs the build of rules.patch (see README)
cd /tmp/quick2off/build/release; f=$1; shift
one() { out=$(QD_OFF=$2 timeout 400 ./api_tests --gtest_fail_fast --gtest_filter="$1" 2>&1); r=$?; echo "$2 rc=$r $(echo "$out" | grep -m1 "FAILED  \]" | cut -c1-110)"; }
export -f one
printf '%s\n' "$@" | xargs -P 1 -I{} bash -c "one '$f' {}" >> /tmp/quick2.sweep2
echo "end $f" >> /tmp/quick2.sweep2
