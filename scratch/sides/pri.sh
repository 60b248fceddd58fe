cd /tmp/sides
for j in "G s27" "G s31" "H t29" "J v41" "H t47" "K w39" "J v27" "G s39" "H t46" "K w42" "H t27" "K w48" "H t49" "G s47" "H t40" "H t45" "J v47"; do echo $j; done | xargs -P 1 -L1 sh -c 'OMP_NUM_THREADS=1 timeout 400 ./new$0 $1 pnew >>new2.log 2>&1'
touch pri2.done
