#!/usr/bin/env bash
# batches.sh JUDGE KIND FIRST SECONDS: batches of 25 programs until the time is up
ulimit -v 4000000
end=$((SECONDS+$4)); n=$3
while [ $SECONDS -lt $end ]; do "$1" $2 $n 25; n=$((n+25)); done
