cd /tmp/strips; mkdir -p oldp; . ./jobs.sh
boards | xargs -P 2 -L1 sh -c 'ulimit -v 6000000; s=$(date +%s); OMP_NUM_THREADS=1 timeout 400 ./old$0 $1 oldp >>old.log 2>&1; echo $0 $1 $(($(date +%s)-s)) >> old.times'
touch old.done
