# drawall.sh LIB PROCS: all jobs of judgeSb, judgeRb, judgeQb into all-LIB
cd /tmp/feet; mkdir -p all-$1; ulimit -v 6000000; export LD_PRELOAD=/tmp/feet/libs/$1/libqdVerifier.so.1
for j in S R Q; do tr ' ' '\n' < /work/desk/judge${j}b/order | grep . | sed "s/^/job$j /"; done | xargs -P $2 -L1 sh -c '/tmp/feet/$1 $2 all-$0 >> all-$0.log 2>&1' $1
echo done $1 $(date)
