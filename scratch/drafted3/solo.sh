#!/bin/bash
# solo.sh COMMAND...: pauses the own gallery (its process group) meanwhile
g=$(ps -o pgid= -p $(cat /tmp/dft/all.pid) | tr -d ' '); [ -n "$g" ] && kill -STOP -- -$g
"$@"; r=$?
[ -n "$g" ] && kill -CONT -- -$g; exit $r
