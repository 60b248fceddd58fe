#!/bin/bash
# diff.sh NEW OUT.png
SKIP=0 /tmp/cmp/spots2 /tmp/base14/f $1 $2 60 
