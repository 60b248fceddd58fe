#!/bin/bash
# all.sh OUT VARS...: all saved jobs, views a and c(d), drawn by rv; PROCS
o=/tmp/bp/r/$1; shift; mkdir -p $o; cd /tmp/bp
for f in s/*.views; do basename $f .views; done | xargs -P ${PROCS:-2} -I{} sh -c "env $* ${PROG:-/tmp/bp/rv} s/{} $o/{} ${VIEWS:-abcd}"
