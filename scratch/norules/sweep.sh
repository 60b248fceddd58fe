#!/bin/bash
cd /tmp/norulesoff/build/release
one() { out=$(QD_OFF=$1 timeout 300 ./api_tests --gtest_fail_fast --gtest_filter='RenderedBoards*:RenderedHeightFields*:*/RenderedSurfaces*' 2>&1); r=$?; echo "$1 rc=$r $(echo "$out" | grep -a -m1 "FAILED  \]" | cut -c1-130)" >> /tmp/norules/sweep; }
export -f one
printf '%s\n' "$@" | xargs -P 3 -I{} bash -c "one {}"
echo end >> /tmp/norules/sweep
