#!/usr/bin/env bash
# me.sh COMMAND…: runs it in the place of the second worker, so that never more than two processes work
cd /tmp/screen; touch want; flock L1 "$@"; r=$?; rm -f want; exit $r
