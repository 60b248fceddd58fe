cd /tmp/veins; mkdir -p gm; : > mark.txt
xargs -a jobs.txt -P 3 -L1 sh -c 'n=$(LD_PRELOAD=/tmp/veins/libs/mark/libqdVerifier.so.1 OMP_NUM_THREADS=1 timeout 300 $0 $1@0,0,0,1,0,0 gm 2>&1 | grep MARK | sort | uniq -c | tr "\n" " "); echo $0 $1 $n >> mark.txt'
echo done >> mark.txt
