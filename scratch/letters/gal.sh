#!/bin/bash
# gal.sh LIBDIR OUT PROCS [FILTER]: all board jobs of the judges K J H G with that library
lib=$1; out=$2; mkdir -p $out
(for i in $(seq 21 50); do echo "K w$i"; echo "J v$i"; echo "H t$i"; echo "G s$i"; done; for i in 82 83 84 87 89; do echo "K h$i"; done; for i in 71 72 73 74 75 76 77 78; do echo "J h$i"; done; for i in 61 62 63 64 65 66 67 68 69; do echo "H h$i"; done; for i in 51 52 53 54 55 56 57 58 59; do echo "G h$i"; done) | grep -E "${4:-.}" |
 OMP_NUM_THREADS=1 LD_PRELOAD=$lib/libqdVerifier.so.1 nice -n 3 xargs -P $3 -L1 sh -c 'timeout 400 /tmp/cmp/new$0 $1 '$out' >/dev/null 2>&1'
touch $out.done
