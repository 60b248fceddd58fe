#!/bin/bash
# cg.sh SIZE old|new: instructions of each step of count.cpp
export OMP_NUM_THREADS=1; o=/tmp/b4.cg.$2.$1; s="Make Exact Reduced Coarse"
valgrind --tool=callgrind --callgrind-out-file=$o $(printf -- '--toggle-collect=%s ' $s) /tmp/b4.count.$2 $1 > $o.txt 2>$o.err
callgrind_annotate --inclusive=yes --threshold=100 $o | grep -E ':(Make|Exact|Reduced|Coarse) ' | sed "s/^/$2 $1 /" | awk '{print $1,$2,$3,$5,$6}' >> $o.txt; cat $o.txt
