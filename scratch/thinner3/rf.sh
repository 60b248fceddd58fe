cd /tmp/thinner3; export LP_NUM_THREADS=1 SETS="$2"; ulimit -v 6000000
{ for j in $(seq 126 140); do echo pVf A$j; done; for j in $(seq 101 125); do echo pUf A$j; done; for j in $(seq 141 155); do echo pWf A$j; done; } | xargs -P2 -L1 sh -c 'prog/$0 '$1' $1 >> '$1'.txt 2>&1'
echo END >> $1.txt
