#!/bin/bash
# pair.sh LIB OUT NPROC < "K w21" lines : draws with that library, keeps only pictures that differ from oldp
cd /tmp/strips; mkdir -p $2; export lib=$1 out=$2
xargs -P $3 -L1 sh -c 'ulimit -v 6000000; LD_LIBRARY_PATH=$lib OMP_NUM_THREADS=1 timeout 400 ./old$0 $1 $out >>$out.log 2>&1; for f in $out/$1*.png; do [ -e oldp/$(basename $f) ] && cmp -s $f oldp/$(basename $f) && rm $f; done; echo $0 $1 >> $out.times'
touch $out.done
