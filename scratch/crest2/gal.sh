#!/bin/bash
# gal.sh LIB OUT: all jobs of judgeTb, Sb, Rb + single flaws
o=$2; mkdir -p $o
PROCS=${PROCS:-2}; export PROCS
for x in T S R; do
 /tmp/lead/many.sh $1 $o /tmp/judge${x}b/prog $(cat /work/desk/judge${x}b/order) $(grep -o '{"h[0-9]*"' /work/desk/judge${x}b/single.inc | tr -d '{"')
done
