#!/bin/bash
# run.sh JUDGE FIRST UNTIL(HH:MM) OUT: judge `s` in pieces of 20 numbers until then
ulimit -v 4000000
n=$2; while [ "$(date +%H:%M)" \< "$3" ]; do "$1" s $n 20 >> "$4"; n=$((n+20)); done
