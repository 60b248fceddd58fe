# draw.sh LIB JUDGE JOB
cd /tmp/narrow13; mkdir -p h$1
case $2 in [MNOPQ]) p=/tmp/judge$2b/prog;; *) p=/tmp/cmp/fin$2;; esac
LD_PRELOAD=/tmp/narrow13/$1.lib/libqdVerifier.so.1 OMP_NUM_THREADS=1 timeout 500 $p $3 h$1 >>h$1.log 2>&1 || echo "fail $*" >> fails
