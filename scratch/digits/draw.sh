# draw.sh LIB OUT JOB...: whole jobs, with the program that has them
cd /tmp/lead; l=$1; o=$2; shift 2; mkdir -p $o
for j in $@; do n=${j:1}; n=${n%%@*}; k=f; [ ${j:0:1} = B ] && k=b
if [ $n -le 100 ]; then p=ms/jT$k; elif [ $n -le 125 ]; then p=ms/jU$k; elif [ $n -le 140 ]; then p=/tmp/judgeV$k; else p=/tmp/judgeW$k; fi
case $p in /tmp*) [ $k = f ] && p=$p/job || p=$p/prog;; *) p=/tmp/lead/$p;; esac; echo $p $j; done | xargs -P 2 -L1 sh -c 'ulimit -v 6000000; LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 $0 $1 '$o' >> '$o'.log 2>&1'
