cd /tmp/st; mkdir -p GOff G22
xargs -P 3 -L1 sh -c 'ulimit -v 6000000; for l in Off 22; do LD_LIBRARY_PATH=/tmp/st/lib$l OMP_NUM_THREADS=1 timeout 300 /tmp/cmp/fin$0 $1 G$l >>G$l.log 2>&1; done; for f in GOff/$1-*.png; do b=$(basename $f); cmp -s $f G22/$b && rm $f G22/$b; done; echo $0 $1 >> G.times' < bl2
touch G.done
