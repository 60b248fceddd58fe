#!/bin/bash
# cmpn.sh NEW: what differs from old, joined by spots2
cd /tmp/s2/g; rm -rf co cn; mkdir co cn; for f in $1/*.png; do b=$(basename $f); j=${b%%-*}; grep -qx $j $1.done || continue; [ -e old/$b ] && grep -qx $j old.done && { cmp -s $f old/$b || { ln -s $PWD/old/$b co/; ln -s $PWD/$f cn/; }; }; done; ls co | sed 's/-.*//' | sort | uniq -c | tr '\n' ' '
