#!/bin/bash
# run.sh PROG OUT VIEWS: all saved jobs (complete ones), skipping pictures that exist
p=$1; o=$2; v=${3:-a}; mkdir -p $o
l=(); for f in $(ls /tmp/folds/s | grep -v views); do [ $(stat -c %s /tmp/folds/s/$f.views 2>/dev/null || echo 0) -ge 256 ] && [ -z "$(find /tmp/folds/s/$f -newermt '-4 seconds')" ] && { [ -e $o/$f-${v:0:1}.png ] || l+=(/tmp/folds/s/$f); }; done
[ ${#l[@]} = 0 ] || LP_NUM_THREADS=2 $p $o $v "${l[@]}"
