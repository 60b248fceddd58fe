#!/usr/bin/env bash
# run.sh JUDGE KIND FIRST COUNT CHUNK: runs a judge in pieces of CHUNK numbers, so that one death costs one piece
ulimit -v 4000000
for ((n=$3; n<$3+$4; n+=$5)); do
  timeout 900 $1 $2 $n $5 > /tmp/h.$$ 2>&1; rc=$?
  grep -v '^done' /tmp/h.$$; [ $rc = 0 ] || echo "RC $rc $2 $n +$5"
done; echo "END $*"
rm -f /tmp/h.$$
