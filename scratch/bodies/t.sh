#!/bin/bash
cd /work/bodies; build/release/api_tests --gtest_brief=1 --gtest_filter="${1:-ExtendedMesh*:StockMesh.DoesNot*:Turning.KeepsThr*}" > /tmp/bodies.api 2>&1;  grep "FAILED" /tmp/bodies.api;  grep -A1 "Failure" /tmp/bodies.api | grep -v "^--" | awk '{print substr($0,1,160)}' | awk '/Failure/{k=$1; getline; if (n[k]++<2) print k, $0}'
