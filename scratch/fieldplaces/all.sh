#!/bin/bash
# all.sh "SETTING" REPLAY OUT VIEWS [JOB...]
e=$1; r=$2; o=$3; v=$4; shift 4; mkdir -p $o
{ [ $# -gt 0 ] && printf '%s\n' "$@" || ls ${S:-/tmp/fl/s}/*.views | sed 's/.views//;s/.*.s.//'; } | LP_NUM_THREADS=1 xargs -P 2 -I{} sh -c "env $e $r ${S:-/tmp/fl/s}/{} $o/{} $v"
