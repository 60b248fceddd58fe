# one.sh PROG JOB
cd /tmp/narrow12
case $1 in [MNOP]) p=/tmp/judge$1b/prog;; *) p=/tmp/cmp/fin$1;; esac
for l in O N; do LD_PRELOAD=/tmp/narrow12/$l.lib/libqdVerifier.so.1 OMP_NUM_THREADS=1 timeout 500 $p $2 h$l >>h$l.log 2>&1 || echo "fail $l $*" >> fails2; done
for f in hN/$2-?.png; do b=$(basename $f); cmp -s $f hO/$b && rm -f $f hO/$b || echo $b >> differ2; done
echo $1 $2 >> drawn2
