#!/usr/bin/env bash
# vanished.sh BASE [TIP]: names that left the code since BASE and that the specification knows
cd /work/main; tip=${2:-main}
git diff $1 $tip -- '*.h' '*.cpp' ':!tests' | grep '^-' | grep -oE '\b[A-Z][A-Za-z0-9]{4,}\b|\bqd[a-zA-Z0-9]+\b' | sort -u > /tmp/gone.$$
git grep -ohwE '[A-Za-z][A-Za-z0-9]{4,}' $tip -- ':!tests' | sort -u > /tmp/there.$$
comm -23 /tmp/gone.$$ /tmp/there.$$ | while read n; do
  for f in /work/shared/spec/piece-*.md; do awk -v n="$n" '/^# Part/{h=$0} $0 ~ "(^|[^A-Za-z0-9])" n "([^A-Za-z0-9]|$)" {print n ": " h; exit}' $f; done; done
