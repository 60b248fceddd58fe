ulimit -v 6000000
for w in old new; do LD_LIBRARY_PATH=/tmp/twice/$w.lib OMP_NUM_THREADS=1 timeout 120 /tmp/twice/g/job$1 $2 /tmp/twice/G/$w >/dev/null 2>&1; done
