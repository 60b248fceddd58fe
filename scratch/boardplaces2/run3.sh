cd /tmp/bp; export LP_NUM_THREADS=1; mkdir -p r/new fr/new; rm -f run3.done
one() { o=$1; p=$2; ./rn $p $o/new/$(basename $p) a; }
export -f one
{ for f in s/*.views; do echo r ${f%.views}; done; for f in /tmp/fp/s/A*.views; do case $f in *A1[0-9][0-9].views|*A[789][0-9].views) echo fr ${f%.views};; esac; done; } | xargs -P 1 -L1 bash -c 'one $0 $1'
date > run3.done
