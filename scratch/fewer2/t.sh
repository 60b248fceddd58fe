#!/bin/bash
# t.sh DROP...: which tests fail without it
cd /work/fewer2
one() { s=$(date +%s); DROP=$1 /tmp/fewer2/api_tests --gtest_filter="${F:-RenderedBoards*}" --gtest_brief=1 > /tmp/fewer2/t_$1.out 2>&1; echo "$1: $(grep -c '^\[  FAILED  \] [A-Z].*(' /tmp/fewer2/t_$1.out) failed, $(( $(date +%s) - s )) s: $(grep '^\[  FAILED  \] [A-Z].*(' /tmp/fewer2/t_$1.out | cut -c14-70 | tr '\n' ';')"; }
export -f one
printf '%s\n' "$@" | xargs -P 3 -I{} bash -c 'one {}'
