# js.sh LIB OUT JOB...: draws jobs with the right program, 3 at a time
cd /tmp/lead; l=$1; o=$2; shift 2; mkdir -p $o
for j in $@; do n=${j:1}; case $j in h*) p=/tmp/judgeVb/prog;; *) if [ $n -le 100 ]; then p=/tmp/lead/ms/jTb; elif [ $n -le 125 ]; then p=/tmp/lead/ms/jUb; elif [ $n -le 140 ]; then p=/tmp/judgeVb/prog; else p=/tmp/judgeWb/prog; fi;; esac; echo $p $j; done | xargs -P 3 -L1 sh -c 'ulimit -v 6000000; LD_PRELOAD=/tmp/lead/'$l'/libqdVerifier.so.1 $0 $1 '$o' >> '$o'.log 2>&1'
