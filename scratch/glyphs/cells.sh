#!/usr/bin/env bash
# cells.sh PROGRAM JOB X0,Y0,X1,Y1: lines around the cells whose first nails lie there (needs dbg.py on)
cd /tmp/gly; DBG=$3 ./$1.$2 "$4" v 2>&1 | awk '/^cell/{c[$0]++; p=c[$0]==1} p' | grep -v moves
