# all.sh LIB OUT JOBS PROCS: pictures of a list of jobs
cd /tmp/threads4; mkdir -p $2; rm -f $2.log $2.done
xargs -a $3 -P $4 -L1 sh -c 'LD_PRELOAD=/tmp/threads4/'$1'.lib/libqdVerifier.so.1 OMP_NUM_THREADS=1 timeout 400 ./prog/$0 $1 '$2' >>'$2'.log 2>&1'
touch $2.done
