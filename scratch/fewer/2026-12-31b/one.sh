#!/bin/bash
cd /work/fewer; RULEFILE=/tmp/fw/out/tests.rules RULEJOB=$1 timeout 100 /tmp/fw/src/build/release/api_tests --gtest_filter=$1 --gtest_brief=1 > /tmp/fw/out/t.$1 2>&1; grep -q PASSED /tmp/fw/out/t.$1 && rm /tmp/fw/out/t.$1; exit 0
