cd /tmp/cmp
(for w in si base; do echo "$w K h82"; done; for i in 21 24 27 30 33 35 38 41 44 47 50 22 28 36; do for j in "K w" "J v" "H t"; do for w in si base; do echo "$w ${j}$i"; done; done; done) |
 xargs -P 5 -L1 sh -c 'OMP_NUM_THREADS=1 timeout 400 ./$0$1 $2 b$0 >/dev/null 2>&1'
touch boards.done
