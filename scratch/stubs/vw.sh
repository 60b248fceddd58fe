#!/bin/bash
# vw.sh OLD NEW OUT FROM COUNT (from sp.all): 6 columns
sed -n "$4,$(($4+$5-1))p" /tmp/stubs/sp.all > /tmp/stubs/sp.l; S=80 Z=3 COLS=6 /tmp/stubs/rows.sh $3 /tmp/stubs/sp.l $1 $2
