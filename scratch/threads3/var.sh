# var.sh NAME LIBNAME PROCS: tjobs with env
cd /tmp/threads; mkdir -p p$1; rm -f $1.done
xargs -a ${4:-tjobs} -P $3 -L1 sh -c 'OMP_NUM_THREADS=1 timeout 300 ./'$2'$0 $1 p'$1' >>'$1'.log 2>&1'
touch $1.done
