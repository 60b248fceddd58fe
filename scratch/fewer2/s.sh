#!/bin/bash
# s.sh DROPS [FILTER]: in three shards
export DROP=$1 F=${2:-RenderedBoards*}; cd /work/fewer2
one() { GTEST_TOTAL_SHARDS=3 GTEST_SHARD_INDEX=$1 /tmp/fewer2/api_tests --gtest_filter="$F" --gtest_brief=1 > /tmp/fewer2/s_$1.out 2>&1; }
export -f one
printf '%s\n' 0 1 2 | xargs -P 3 -I{} bash -c 'one {}'
grep -h '^\[  FAILED  \] [A-Z].*(' /tmp/fewer2/s_?.out | cut -c14-
