#!/bin/bash
# rb.sh OUT "SETS": all boards in two processes
cd /tmp/YOURS; export LP_NUM_THREADS=1 SETS="$2"; ulimit -v 6000000
{ for j in $(seq 126 140); do echo pVb B$j; done; for j in $(seq 101 125); do echo pUb B$j; done; for j in $(seq 76 100); do echo pTb B$j; done; } | xargs -P2 -L1 sh -c 'prog/$0 '$1' $1 >> '$1'.txt 2>&1'
echo END >> $1.txt
