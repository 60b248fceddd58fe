# pair.sh PROG JOB: both builds; keeps only pictures that differ
for l in M B; do LD_PRELOAD=/tmp/threads4/$l.lib/libqdVerifier.so.1 OMP_NUM_THREADS=1 timeout 400 ./prog/$1 $2 g$l >>g$l.log 2>&1; done
for f in gB/$2-?.png; do b=${f#gB/}; cmp -s $f gM/$b || echo $b >> differB; done
