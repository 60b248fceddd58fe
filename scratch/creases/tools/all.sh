#!/bin/bash
# all.sh PROGRAM OUT: replays all recordings
cd /tmp/cr2; rm -f $2; for g in /tmp/ns/r r/0.96 r/1.05 r/1 r/2; do ls $g | grep -v '^\.' | grep -E "${J:-.}" | sed "s#^#$g/#"; done > F.$$; for g in /ns/r 0.96 1.05 /1/ /2/; do (grep "$g" F.$$ | xargs -r -P 2 -n 6 sh -c 't=$(mktemp -p /tmp/cr2/t); '$1' "$@" > $t 2>/dev/null; flock /tmp/cr2/Q2 cat $t; rm $t' x) | sed "s#^#${g//\//}:#" >> $2; done; rm F.$$; wc -l $2
