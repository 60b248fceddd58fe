#!/bin/bash
# pv.sh LIB OUT VIEWFILE
mkdir -p $2; PROCS=2 /tmp/se/draw.sh $1 $2 $(cat $3)
