#!/bin/bash
# cmp.sh FOLDER OUT.png COUNT [REF]: its pictures against those of REF (this morning's main)
r=$(mktemp -d); for f in $1/*.png; do ln -s $(realpath ${4:-/tmp/wave/b})/$(basename $f) $r/; done; SKIP=0 /tmp/cmp/spots2 $r $1 $2 $3; rm -r $r
