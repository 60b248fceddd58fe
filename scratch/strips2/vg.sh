cd /tmp/s2; LD_PRELOAD=/tmp/s2/$1/libqdVerifier.so.1 OMP_NUM_THREADS=1 valgrind --tool=callgrind --callgrind-out-file=/tmp/s2/cgp.$1 ./pb --benchmark_filter=DrawAfterEveryMove/100/3 > cgp$1.log 2>&1
