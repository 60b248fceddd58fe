cd /tmp/cmp; mkdir -p kfin
(for i in 02 18 15 30 45 43 07 $(seq -w 1 50); do echo w$i; done) | awk '!s[$0]++' | xargs -P 6 -L1 sh -c 'OMP_NUM_THREADS=1 timeout 400 ./newK $0 kfin >/dev/null 2>&1'; touch k.done
