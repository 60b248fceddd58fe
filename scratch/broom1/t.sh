#!/bin/bash
cd /work/broom1sw/build/release; r=$(OFF=$1 timeout 400 ./triangulation_tests --gtest_fail_fast 2>&1 | grep -E "FAILED  \]|PASSED" | head -1 | cut -c1-120)
echo "$1 $(date +%T) tri: $r" >> /tmp/broom1d/tests.txt
case "$r" in *FAILED*) exit;; esac
r=$(OFF=$1 timeout 900 ./api_tests --gtest_fail_fast --gtest_filter='*urface*:*Mesh*:*mesh*:*Render*:*Upright*:*Section*' 2>&1 | grep -E "FAILED  \]|PASSED" | head -1 | cut -c1-120)
echo "$1 $(date +%T) api: $r" >> /tmp/broom1d/tests.txt
