#!/usr/bin/env bash
# count.sh PROGRAM ARGS...: million instructions of a program
out=$(mktemp); valgrind --tool=callgrind --callgrind-out-file=/dev/null "$@" >/dev/null 2>$out; awk '/Collected/{printf "%.1f M  ", $4/1e6}' $out; rm $out; echo "$@"
