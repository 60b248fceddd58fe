#!/bin/bash
cd /work/lead2; ./build/release/api_tests --gtest_filter='*HaveStraightBordersAlongASmall*' | grep -E "differ|PASSED" | cut -c 1-130
